-- Receipts name a code by its beginning and its end. Two of one sale can look alike there, and what came back to one of them was
-- good on both: now the first has it up to what it had paid, and the next what is left.
create function korvel.code_on_receipts(p_code text) returns text language sql immutable set search_path = '' as $$
  select regexp_replace(p_code, '.{4}(..)$', '****\1')
$$;

create or replace function korvel.paid_back_to_code(
  p_code korvel.stored_value_codes, p_sale public.korvel_transactions
) returns numeric language sql stable set search_path = '' as $$
  select greatest(0, (
    select coalesce(sum((back ->> 'amount')::numeric), 0)
    from public.korvel_sale_refunds refund cross join jsonb_array_elements(refund.record_payload -> 'tenderAllocations') back
    where refund.business_id = p_sale.business_id and refund.branch_id = p_sale.branch_id
      and refund.transaction_local_id = p_sale.local_id and back ->> 'method' = p_code.type
      and back ->> 'referenceNumber' = korvel.code_on_receipts(p_code.code)
  ) - (
    select coalesce(sum(paid.amount), 0)
    from korvel.stored_value_uses paid
    join korvel.stored_value_codes alike on alike.business_id = paid.business_id and alike.id = paid.code_id
    where paid.business_id = p_sale.business_id and paid.settlement_key = p_sale.idempotency_key
      and alike.type = p_code.type and alike.id < p_code.id
      and korvel.code_on_receipts(alike.code) = korvel.code_on_receipts(p_code.code)
  ))
$$;
