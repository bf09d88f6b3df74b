-- A sale may be voided on a device that never saw which batches its goods came from: the cloud knows.
create function korvel.return_to_batches() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  sold jsonb := (
    select lots from public.korvel_inventory_movements sale
    where sale.business_id = new.business_id and sale.branch_id = new.branch_id and sale.source_id = new.source_id
      and sale.type = 'sale' and sale.product_id = new.product_id and sale.variant_id is not distinct from new.variant_id
  );
begin
  if jsonb_typeof(sold) = 'array' then
    select jsonb_agg(jsonb_build_object('lotId', lot -> 'lotId', 'quantityDelta', -(lot ->> 'quantityDelta')::numeric))
    into new.lots from jsonb_array_elements(sold) lot;
    new.record_payload := new.record_payload || jsonb_build_object('lots', new.lots);
  end if;
  return new;
end
$$;
create trigger return_to_batches before insert on public.korvel_inventory_movements
  for each row when (new.type = 'void_reversal' and new.lots is null and new.source_id is not null)
  execute function korvel.return_to_batches();
