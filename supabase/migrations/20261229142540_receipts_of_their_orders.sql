-- A receipt pays the order that it names. Whoever called the cloud by hand could close any bill with the receipt of another, and
-- keep its cash.
create or replace function korvel.require_paid_receipts() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  known constant jsonb := case tg_op when 'UPDATE' then old.record -> 'payments' else '[]' end;
begin
  if new.branch_id in (select korvel.places()) and exists (
    select from jsonb_array_elements(new.record -> 'payments') paid
    where (paid ->> 'amount')::numeric > 0 and not coalesce(known, '[]') @> jsonb_build_array(
      jsonb_strip_nulls(jsonb_build_object('id', paid -> 'id', 'amount', paid -> 'amount'))
    ) and not exists (
      select from public.korvel_transactions
      where business_id = new.business_id and branch_id = new.branch_id
        and local_id = coalesce(paid ->> 'transactionId', paid ->> 'saleId') and total >= (paid ->> 'amount')::numeric
        and new.id::text in (
          record_payload ->> 'advanceOrderId', record_payload ->> 'cateringBookingId', record_payload ->> 'operationalOrderId'
        )
    )
  ) then
    raise exception 'The receipt of this payment has yet to arrive.';
  end if;
  return new;
end
$$;
