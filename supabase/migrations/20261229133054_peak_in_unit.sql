-- The most that there ever was of an item is where its alert in percent counts from. It is the highest that the stock came to on the
-- way, not after a whole upload; and once the stock is counted in another unit, it is in that unit, or everything would be low for
-- good.
create or replace function korvel.count_movements() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.korvel_inventory as level (
    business_id, branch_id, local_id, product_id, variant_id, current_stock, current_meters, peak_stock, lots, cost, stock_type,
    entered_at, last_movement_at, recomputed_at, revision
  )
  select business_id, branch_id, product_id || ':' || coalesce(variant_id::text, 'base'), product_id, variant_id,
    sum(quantity_delta), sum(meter_delta), greatest(max(reached), 0),
    korvel.count_lots('{}', coalesce(jsonb_agg(record_payload order by created_at) filter (where lots is not null), '[]')),
    korvel.cost_after(0, null, jsonb_agg(record_payload order by place), korvel.costing_method(business_id, branch_id)),
    coalesce((array_agg(case type when 'transfer_in' then 'transferred' else 'in_stock' end order by created_at desc)
      filter (where quantity_delta > 0))[1], 'in_stock'),
    min(created_at) filter (where quantity_delta > 0), max(created_at), now(), count(*)
  from (
    select *, sum(quantity_delta) over (
      partition by business_id, branch_id, product_id, variant_id order by place rows unbounded preceding
    ) as reached
    from (select *, row_number() over () as place from added) counted
  ) arrived
  group by business_id, branch_id, product_id, variant_id
  order by business_id, branch_id, product_id, variant_id
  on conflict (business_id, branch_id, local_id) do update set
    current_stock = level.current_stock + excluded.current_stock,
    current_meters = level.current_meters + excluded.current_meters,
    peak_stock = greatest(level.current_stock + excluded.current_stock, coalesce((
      select max((movement.record_payload ->> 'peak')::numeric) from added movement
      where movement.record_payload ? 'peak' and movement.business_id = level.business_id and movement.branch_id = level.branch_id
        and movement.product_id = level.product_id and movement.variant_id is not distinct from level.variant_id
    ), level.peak_stock, 0), case when not exists (
      select from added movement
      where movement.record_payload ? 'peak' and movement.business_id = level.business_id and movement.branch_id = level.branch_id
        and movement.product_id = level.product_id and movement.variant_id is not distinct from level.variant_id
    ) then level.current_stock + excluded.peak_stock else 0 end),
    lots = korvel.count_lots(level.lots, (
      select coalesce(jsonb_agg(movement.record_payload order by movement.created_at), '[]') from added movement
      where movement.lots is not null and movement.business_id = level.business_id and movement.branch_id = level.branch_id
        and movement.product_id = level.product_id and movement.variant_id is not distinct from level.variant_id
    )),
    cost = korvel.cost_after(level.current_stock, level.cost, (
      select jsonb_agg(movement.record_payload order by movement.place)
      from (select *, row_number() over () as place from added) movement
      where movement.business_id = level.business_id and movement.branch_id = level.branch_id
        and movement.product_id = level.product_id and movement.variant_id is not distinct from level.variant_id
    ), korvel.costing_method(level.business_id, level.branch_id)),
    stock_type = case when excluded.entered_at is null then level.stock_type else excluded.stock_type end,
    entered_at = coalesce(level.entered_at, excluded.entered_at),
    last_movement_at = greatest(level.last_movement_at, excluded.last_movement_at),
    recomputed_at = now(), updated_at = now(), revision = level.revision + excluded.revision;
  return null;
end
$$;
