-- What stock costs goes with how much of it there is: a number of its own, of which the newest won, was off by a tenth after a week
-- of two tills that were apart. Movements tell what goods were bought for, and are counted once, in the order in which they arrive.

alter table public.korvel_inventory add cost jsonb;

-- Nothing was ever kept in these.
drop table public.korvel_inventory_costs;
delete from korvel.changes where table_name = 'korvel_inventory_costs';
delete from korvel.synced_tables where table_name = 'korvel_inventory_costs';
delete from korvel.kinds where table_name = 'korvel_inventory_costs';

-- Devices do the same (`after`), to show it sooner. Only what comes in at a price of its own changes the cost; stock below zero
-- counts as none.
create function korvel.cost_after(p_quantity numeric, p_cost jsonb, p_movements jsonb, p_method text) returns jsonb
language plpgsql immutable set search_path = '' as $$
declare
  quantity numeric := p_quantity;
  cost jsonb := p_cost;
  movement jsonb;
  delta numeric;
  price numeric;
  there numeric;
begin
  if not jsonb_path_exists(p_movements, 'strict $[*] ? (exists (@.unitCost) || exists (@.undoes))') then
    return p_cost;
  end if;
  for movement in select value from jsonb_array_elements(p_movements) loop
    delta := (movement ->> 'quantityDelta')::numeric;
    price := (movement ->> 'unitCost')::numeric;
    if movement ->> 'undoes' = cost ->> 'receipt' then
      cost := case when cost ? 'before' then jsonb_build_object('unit', cost -> 'before') end;
    elsif price is not null and delta > 0 and (cost is null or p_method <> 'standard') then
      there := case when cost is not null and p_method = 'weighted_average' then greatest(quantity, 0) else 0 end;
      cost := jsonb_strip_nulls(jsonb_build_object(
        'unit', round((there * coalesce((cost ->> 'unit')::numeric, 0) + delta * price) / (there + delta), 6),
        'receipt', coalesce(movement ->> 'sourceId', movement ->> 'id'), 'before', cost -> 'unit'
      ));
    end if;
    quantity := quantity + delta;
  end loop;
  return cost;
end
$$;

create function korvel.costing_method(p_business_id uuid, p_branch_id uuid) returns text
language sql stable set search_path = '' as $$
  select coalesce((
    select costing_method from public.korvel_inventory_policies where business_id = p_business_id and branch_id = p_branch_id
  ), 'weighted_average')
$$;

create or replace function korvel.count_movements() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.korvel_inventory as level (
    business_id, branch_id, local_id, product_id, variant_id, current_stock, current_meters, peak_stock, lots, cost, stock_type,
    entered_at, last_movement_at, recomputed_at, revision
  )
  select business_id, branch_id, product_id || ':' || coalesce(variant_id::text, 'base'), product_id, variant_id,
    sum(quantity_delta), sum(meter_delta), greatest(sum(quantity_delta), 0),
    korvel.count_lots('{}', coalesce(jsonb_agg(record_payload order by created_at) filter (where lots is not null), '[]')),
    korvel.cost_after(0, null, jsonb_agg(record_payload order by place), korvel.costing_method(business_id, branch_id)),
    coalesce((array_agg(case type when 'transfer_in' then 'transferred' else 'in_stock' end order by created_at desc)
      filter (where quantity_delta > 0))[1], 'in_stock'),
    min(created_at) filter (where quantity_delta > 0), max(created_at), now(), count(*)
  from (select *, row_number() over () as place from added) arrived
  group by business_id, branch_id, product_id, variant_id
  order by business_id, branch_id, product_id, variant_id
  on conflict (business_id, branch_id, local_id) do update set
    current_stock = level.current_stock + excluded.current_stock,
    current_meters = level.current_meters + excluded.current_meters,
    peak_stock = greatest(level.peak_stock, level.current_stock + excluded.current_stock),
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

-- Every cashier may tell what was sold and what came back: it has no price of its own, or one of them could set the cost of a shelf.
create or replace function korvel.fault_of_movement(p_movement jsonb) returns text
language sql immutable set search_path = '' as $$
  select case
    when korvel.uuid_or_null(p_movement ->> 'productId') is null then 'This movement names no product.'
    when jsonb_typeof(p_movement -> 'quantityDelta') is distinct from 'number' then 'This movement has no quantity.'
    when p_movement ->> 'type' is null or p_movement ->> 'createdAt' is null then 'This movement is not complete.'
    when jsonb_typeof(p_movement -> 'counted') not in ('number', 'null')
      or jsonb_typeof(p_movement -> 'meterDelta') not in ('number', 'null')
      or jsonb_path_exists(p_movement, 'lax $.lots[*].quantityDelta ? (@.type() != "number")')
      then 'This movement has no quantity.'
    when abs((p_movement ->> 'quantityDelta')::numeric) > 1e15 or abs((p_movement ->> 'counted')::numeric) > 1e15
      then 'This movement has too large a quantity.'
    when p_movement ?| '{unitCost,undoes}' and p_movement ->> 'type' in (
      'sale', 'ingredient_consumption', 'void_reversal', 'ingredient_reversal', 'customer_return'
    ) or jsonb_typeof(p_movement -> 'unitCost') <> 'number' or not (p_movement ->> 'unitCost')::numeric between 0 and 1e12
      then 'This movement has no price.'
  end
$$;

-- A recipe is written once. When it is in force, a list says that only grows: two devices that were apart have both said so.
select korvel.grow('korvel_recipes', '{"activations": "change"}');
