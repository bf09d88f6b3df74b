-- Goods of an order that was sent came in the same place of its history as its cancellation by somebody who did not know of them:
-- deleted there, it was gone with what is owed to the supplier.
create or replace function korvel.keep_arrived() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  claims constant text := current_setting('request.jwt.claims', true);
begin
  -- What stands in it was signed when it came.
  perform set_config('request.jwt.claims', '', true);
  insert into public.korvel_purchase_orders select former.* from former
  where (
    select max((item ->> 'seq')::numeric)
    from jsonb_array_elements((former.record -> 'arrivals') || (former.record -> 'changes')) item
    where item ? 'lineId' and not item ? 'isClaim' and not item ? 'isUndone'
      or item -> 'set' ?| '{expenseId,paymentMethod}'
  ) >= (
    select coalesce(max((change ->> 'seq')::numeric), 0) from jsonb_array_elements(former.record -> 'changes') change
    where change -> 'set' ->> 'stage' = 'cancelled'
  );
  perform set_config('request.jwt.claims', coalesce(claims, ''), true);
  return null;
end
$$;
