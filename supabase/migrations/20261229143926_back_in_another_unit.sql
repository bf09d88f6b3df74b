-- Two kilos that were sold come back as 2,000 g where their stock is counted in grams by now: as two grams, the rest was lost.

create index korvel_unit_changes on public.korvel_inventory_movements (business_id, branch_id, product_id)
  where type = 'stock_count' and record_payload @? '$.unitFactor ? (@ > 0)';

-- How many units of that time one is that was sold then.
create function korvel.units_since(p_sale public.korvel_inventory_movements, p_at timestamptz) returns numeric
language plpgsql stable set search_path = '' as $$
declare
  units numeric := 1;
  factor numeric;
begin
  for factor in
    select (record_payload ->> 'unitFactor')::numeric from public.korvel_inventory_movements
    where type = 'stock_count' and record_payload @? '$.unitFactor ? (@ > 0)'
      and business_id = p_sale.business_id and branch_id = p_sale.branch_id and product_id = p_sale.product_id
      and variant_id is not distinct from p_sale.variant_id
      and coalesce(counted_at, created_at) > p_sale.created_at and coalesce(counted_at, created_at) <= p_at
  loop
    units := units * factor;
  end loop;
  return units;
end
$$;

create or replace function korvel.return_stock_once() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  sale public.korvel_inventory_movements;
  -- In the unit in which it was sold.
  back numeric;
  part numeric;
begin
  perform korvel.hold_returns(new.business_id, korvel.sale_in(new.source_id));
  select * into sale from public.korvel_inventory_movements
  where business_id = new.business_id and branch_id = new.branch_id and source_id = korvel.sale_in(new.source_id)
    and type = 'sale' and product_id = new.product_id and variant_id is not distinct from new.variant_id;
  -- The void may arrive before the till that sold the goods has told what it took.
  if sale.id is null then
    return new;
  end if;
  select coalesce(sum(quantity_delta / korvel.units_since(sale, created_at)), 0) into back
  from public.korvel_inventory_movements
  where business_id = new.business_id and branch_id = new.branch_id
    and korvel.sale_in(source_id) = korvel.sale_in(new.source_id) and type in ('void_reversal', 'customer_return')
    and product_id = new.product_id and variant_id is not distinct from new.variant_id
    and source_id || type <> new.source_id || new.type;
  part := trim_scale(round(greatest(0, -sale.quantity_delta - back) * korvel.units_since(sale, new.created_at), 6));
  if new.quantity_delta <= part then
    return new;
  end if;
  new.meter_delta := new.meter_delta * part / new.quantity_delta;
  new.quantity_delta := part;
  if jsonb_typeof(new.lots) = 'array' then
    select jsonb_agg(lot || jsonb_build_object('quantityDelta', greatest(0, least(quantity, part - before)))) into new.lots
    from (
      select lot, quantity, sum(quantity) over (order by place) - quantity as before
      from jsonb_array_elements(new.lots) with ordinality list(lot, place), lateral (
        select (lot ->> 'quantityDelta')::numeric as quantity
      ) counted
    ) batches;
  end if;
  new.record_payload := new.record_payload || jsonb_build_object(
    'quantityDelta', new.quantity_delta, 'meterDelta', new.meter_delta, 'lots', new.lots
  );
  return new;
end
$$;

-- Of each batch comes back what it gave, in the unit in which all of it comes back.
create or replace function korvel.return_to_batches() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  taken constant text := case new.type when 'void_reversal' then 'sale' else 'ingredient_consumption' end;
  sale public.korvel_inventory_movements;
  units numeric;
begin
  select * into sale from public.korvel_inventory_movements
  where business_id = new.business_id and branch_id = new.branch_id and source_id = new.source_id
    and type = taken and product_id = new.product_id and variant_id is not distinct from new.variant_id;
  if jsonb_typeof(sale.lots) = 'array' then
    units := coalesce(new.quantity_delta / nullif(-sale.quantity_delta, 0), 1);
    select jsonb_agg(jsonb_build_object(
      'lotId', lot -> 'lotId', 'quantityDelta', trim_scale(round(-(lot ->> 'quantityDelta')::numeric * units, 6))
    )) into new.lots from jsonb_array_elements(sale.lots) lot;
    new.record_payload := new.record_payload || jsonb_build_object('lots', new.lots);
  end if;
  return new;
end
$$;
