-- What a kitchen makes ahead: how many servings are left, its expiry batch in the stock says.
select korvel.record_table('korvel_production_batches', 'food_service', '{
  "read": ["pos.use", "products.manage", "inventory.manage", "dashboard.view", "reports.view"],
  "add": ["inventory.adjust"], "change": ["inventory.adjust"], "remove": []
}', 'sales');
alter table public.korvel_production_batches alter column branch_id set not null;

-- Ingredients and servings that a void brings back have batches, too, of which only the till that sold them knows.
create or replace function korvel.return_to_batches() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  taken constant text := case new.type when 'void_reversal' then 'sale' else 'ingredient_consumption' end;
  sold jsonb := (
    select lots from public.korvel_inventory_movements sale
    where sale.business_id = new.business_id and sale.branch_id = new.branch_id and sale.source_id = new.source_id
      and sale.type = taken and sale.product_id = new.product_id and sale.variant_id is not distinct from new.variant_id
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
drop trigger return_to_batches on public.korvel_inventory_movements;
create trigger return_to_batches before insert on public.korvel_inventory_movements
  for each row when (new.type in ('void_reversal', 'ingredient_reversal') and new.lots is null and new.source_id is not null)
  execute function korvel.return_to_batches();
