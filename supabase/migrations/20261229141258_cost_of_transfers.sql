-- Goods from another branch arrive at what they had cost there: a branch that buys nothing itself had sold at no cost.
create or replace function korvel.settle_transfers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- In step with the uploads of the devices' own movements.
  perform korvel.hold_transfer(id) from (select id from written order by id) held;
  insert into public.korvel_inventory_movements (
    business_id, branch_id, local_id, product_id, variant_id, type, quantity_delta, meter_delta, lots, source_id,
    created_at, record_payload
  )
  with counted as (
    select t.id, t.business_id, stock.*
    from written join public.korvel_inventory_transfers t using (business_id, id)
    cross join lateral korvel.stock_of_transfer(t) stock
    where korvel.counts_transfer(t.business_id, stock.branch_id, t.created_at)
    union all
    select written.id, moved.business_id, moved.branch_id, moved.product_id, moved.variant_id, part.lot_id,
      -part.quantity, -part.meters, null
    from written join public.korvel_inventory_movements moved
      on moved.source_id like 'transfer:%' and korvel.transfer_of(moved.source_id) = written.id
      and moved.business_id = written.business_id
    cross join lateral (
      select null as lot_id, moved.quantity_delta as quantity, moved.meter_delta as meters
      union all
      select lot ->> 'lotId', (lot ->> 'quantityDelta')::numeric, 0
      from jsonb_array_elements(case jsonb_typeof(moved.lots) when 'array' then moved.lots else '[]' end) lot
    ) part
    where korvel.counts_transfer(moved.business_id, moved.branch_id, written.created_at)
  ), missing as (
    select id, business_id, branch_id, product_id, variant_id, lot_id, sum(quantity) as quantity, sum(meters) as meters,
      (jsonb_agg(details) filter (where details is not null)) -> 0 as details
    from counted group by 1, 2, 3, 4, 5, 6 having sum(quantity) <> 0 or sum(meters) <> 0
  ), movements as (
    select business_id, branch_id, product_id, variant_id, gen_random_uuid()::text as name, id,
      coalesce(sum(quantity) filter (where lot_id is null), 0) as quantity, sum(meters) as meters,
      coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
        'lotId', lot_id, 'quantityDelta', quantity, 'details', details
      ))) filter (where lot_id is not null), '[]') as lots
    from missing group by id, business_id, branch_id, product_id, variant_id
  ), described as (
    select movements.*, case when quantity < 0 then 'transfer_out' else 'transfer_in' end as type,
      format('transfer:%s:%s', id, name) as source_id, case when quantity > 0 then (
        select line -> 'unitCost'
        from public.korvel_inventory_transfers t cross join lateral jsonb_array_elements(t.items) line
        where t.business_id = movements.business_id and t.id = movements.id and t.target_branch_id = movements.branch_id
          and jsonb_typeof(line -> 'unitCost') = 'number' and (line ->> 'unitCost')::numeric between 0 and 1e12
          and korvel.uuid_or_null(t.received -> (line ->> 'id') ->> 'productId') = movements.product_id
          and korvel.uuid_or_null(t.received -> (line ->> 'id') ->> 'variantId') is not distinct from movements.variant_id
        limit 1
      ) end as unit_cost
    from movements
  )
  select business_id, branch_id, name, product_id, variant_id, type, quantity, meters, lots, source_id, now(),
    jsonb_strip_nulls(jsonb_build_object(
      'id', name, 'businessId', business_id, 'branchId', branch_id, 'productId', product_id, 'variantId', variant_id,
      'type', type, 'quantityDelta', quantity, 'meterDelta', meters, 'lots', lots, 'sourceId', source_id,
      'unitCost', unit_cost,
      'createdAt', now(), 'updatedAt', now()
    ))
  from described order by business_id, branch_id, product_id;
  return null;
end
$$;
