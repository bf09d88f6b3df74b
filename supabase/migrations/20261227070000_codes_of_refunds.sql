-- A gift card that paid a sale is good again once all of that sale was paid back, as after a void: the refund says so, and
-- the customer got nothing else for it.
create or replace function korvel.receipts_of_code(p_code korvel.stored_value_codes, p_except text default '') returns integer
language sql stable set search_path = '' as $$
  select count(*)::integer from korvel.stored_value_uses paid
  where code_id = p_code.id and settlement_key <> p_except and not exists (
    select from public.korvel_transactions sale
    where sale.business_id = p_code.business_id and sale.idempotency_key = paid.settlement_key
      and sale.status in ('voided', 'refunded')
  )
$$;
