-- Somebody deletes an order on a device without a network, while its goods arrive at another, or are paid for: they are in stock, and
-- the supplier wants the money. Such an order is there again, whichever device is heard first. One that was cancelled later may go.
create function korvel.keep_arrived() returns trigger language plpgsql security definer set search_path = '' as $$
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
  ) > (
    select coalesce(max((change ->> 'seq')::numeric), 0) from jsonb_array_elements(former.record -> 'changes') change
    where change -> 'set' ->> 'stage' = 'cancelled'
  );
  perform set_config('request.jwt.claims', coalesce(claims, ''), true);
  return null;
end
$$;
-- After `sync_delete`, so that devices hear last that it is there. A branch that is emptied, or a business that ends, loses all.
create trigger told_of_arrivals after delete on public.korvel_purchase_orders referencing old table as former
  for each statement when (current_user = 'authenticated') execute function korvel.keep_arrived();
