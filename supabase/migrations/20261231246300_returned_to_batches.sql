-- A strip that is good until tomorrow, sold at one till and brought back to the other, lay on the shelf as one without a date, and
-- nobody was warned of it. What comes back of a sale comes back to its batches: what expires first before the rest.
create function korvel.return_part_to_batches() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  sale public.korvel_inventory_movements;
  away jsonb;
begin
  perform korvel.hold_returns(new.business_id, korvel.sale_in(new.source_id));
  select * into sale from public.korvel_inventory_movements
  where business_id = new.business_id and branch_id = new.branch_id and source_id = korvel.sale_in(new.source_id)
    and type = 'sale' and product_id = new.product_id and variant_id is not distinct from new.variant_id;
  if jsonb_typeof(sale.lots) = 'array' then
    select jsonb_agg(jsonb_build_object('lotId', lot -> 'lotId', 'quantityDelta', round(
      -(lot ->> 'quantityDelta')::numeric * korvel.units_since(sale, new.created_at), 6
    ) - (
      select coalesce(sum((part ->> 'quantityDelta')::numeric), 0)
      from public.korvel_inventory_movements back, jsonb_array_elements(
        case jsonb_typeof(back.lots) when 'array' then back.lots else '[]' end
      ) part
      where back.business_id = new.business_id and back.branch_id = new.branch_id and back.type = 'customer_return'
        and korvel.sale_in(back.source_id) = sale.source_id and back.product_id = new.product_id
        and back.variant_id is not distinct from new.variant_id and part -> 'lotId' = lot -> 'lotId'
    )) order by place) into away from jsonb_array_elements(sale.lots) with ordinality list(lot, place);
    new.lots := korvel.part_of_lots(away, 0, new.quantity_delta);
    new.record_payload := new.record_payload || jsonb_build_object('lots', new.lots);
  end if;
  return new;
end
$$;
-- Named to run before `return_to_stock_once`, which takes off what has come back already.
create trigger return_part_to_batches before insert on public.korvel_inventory_movements
  for each row when (
    new.type = 'customer_return' and new.lots is null and new.source_id is not null and new.quantity_delta > 0
  ) execute function korvel.return_part_to_batches();
