-- Who moves which stock. Every role could count goods away, and nobody missed them: what is counted, thrown away, received or sent
-- needs the right to it, and what was sold or came back has its receipt or its order.

-- Any one of these is enough. Null: its receipt or order says it.
create function korvel.rights_to_move(p_type text, p_quantity numeric) returns text[]
language sql immutable set search_path = '' as $$
  select case
    when p_type in ('sale', 'ingredient_consumption') and p_quantity <= 0
      or p_type in ('void_reversal', 'ingredient_reversal', 'customer_return') and p_quantity >= 0 then null
    when p_type = 'stock_count' then '{stock_count.manage,inventory.adjust}'::text[]
    when p_type in ('purchase', 'supplier_return') then '{purchase_orders.manage,inventory.adjust}'
    when p_type in ('transfer_in', 'transfer_out') then '{inventory.manage}'
    when p_type = 'initial_stock' then '{products.create,inventory.manage,inventory.adjust}'
    else '{inventory.adjust}'
  end
$$;

-- A dish leaves with its order, everything else with its receipt, and no more than stands there.
create function korvel.refusal_of_sold(p_movement jsonb) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  business constant uuid := p_movement ->> 'businessId';
  branch constant uuid := p_movement ->> 'branchId';
  product constant jsonb := jsonb_build_object('productId', p_movement -> 'productId');
  parts constant text[] := string_to_array(p_movement ->> 'sourceId', ':');
  sale public.korvel_transactions;
begin
  if p_movement ? 'orderId' then
    return case when not exists (
      select from public.korvel_orders where business_id = business and branch_id = branch
        and id = korvel.uuid_or_null(p_movement ->> 'orderId')
        and (record -> 'lines' @> jsonb_build_array(product)
          or record -> 'lines' @> jsonb_build_array(jsonb_build_object('uses', jsonb_build_array(product))))
    ) then 'The order of these goods has yet to arrive.' end;
  elsif p_movement ->> 'type' = 'customer_return' then
    return case when not exists (
      select from public.korvel_sale_refunds where business_id = business and branch_id = branch and local_id = parts[2]
    ) then 'The refund of these goods has yet to arrive.' end;
  end if;
  select * into sale from public.korvel_transactions
  where business_id = business and branch_id = branch and local_id = parts[1];
  return case
    when sale.id is null or p_movement ->> 'type' like '%_reversal' and sale.status <> 'voided'
      then 'The receipt of these goods has yet to arrive.'
    when p_movement ->> 'type' = 'sale' and -(p_movement ->> 'quantityDelta')::numeric > 0.000001 + (
      select coalesce(sum(coalesce((item ->> 'baseQuantity')::numeric, (item ->> 'qty')::numeric)), 0)
      from jsonb_array_elements(sale.items) item
      where item -> 'productId' = p_movement -> 'productId'
        and nullif(item ->> 'variantId', '') is not distinct from p_movement ->> 'variantId'
    ) then 'Less than this was sold.'
  end;
end
$$;

create function korvel.refusal_of_movement(p_movement jsonb, p_rights jsonb) returns text
language plpgsql stable set search_path = '' as $$
declare
  asked constant text[] := korvel.rights_to_move(p_movement ->> 'type', (p_movement ->> 'quantityDelta')::numeric);
begin
  if p_rights -> (p_movement ->> 'branchId') ?| coalesce(asked, '{inventory.adjust}') then
    return null;
  end if;
  return case when asked is null then korvel.refusal_of_sold(p_movement) else 'Your role does not allow this action.' end;
end
$$;

-- Devices say what time it is for them: a clock that is wrong by more than a slow line takes is put right.
create or replace function public.korvel_record_stock(p_movements jsonb, p_epochs jsonb default '{}', p_sent_at timestamptz default null)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  own constant uuid[] := array(select korvel.workplaces() union select korvel.handing_in());
  behind constant interval := case when abs(extract(epoch from now() - p_sent_at)) > 60 then now() - p_sent_at else '0' end;
  rights constant jsonb := korvel.rights_in(own);
  -- By the ids of those that are not taken.
  faults jsonb;
  answer jsonb;
begin
  perform korvel.require_epoch(branch.business_id, branch.id, epoch.value::bigint)
  from jsonb_each_text(p_epochs) epoch join public.korvel_branches branch on branch.id::text = epoch.key
  where branch.id = any(own);

  select coalesce(jsonb_object_agg(movement ->> 'id', fault), '{}') into faults
  from jsonb_array_elements(p_movements) movement
  cross join lateral (
    select case when korvel.uuid_or_null(movement ->> 'branchId') = any(own)
      then coalesce(korvel.fault_of_movement(movement), korvel.refusal_of_movement(movement, rights))
      else 'You may not change the stock of this branch.' end as fault
  ) judged
  -- What arrived once needs nothing any more when it is sent again.
  where fault is not null and not exists (
    select from public.korvel_inventory_movements known
    where known.business_id = korvel.uuid_or_null(movement ->> 'businessId') and known.branch_id = any(own)
      and known.branch_id = korvel.uuid_or_null(movement ->> 'branchId') and known.local_id = movement ->> 'id'
  );

  insert into public.korvel_inventory_movements (
    business_id, branch_id, local_id, product_id, variant_id, type, quantity_delta, meter_delta, lots, reason, source_id,
    created_by, created_at, counted, counted_at, record_payload
  )
  select branch.business_id, branch.id, movement ->> 'id', (movement ->> 'productId')::uuid,
    (movement ->> 'variantId')::uuid, movement ->> 'type', (movement ->> 'quantityDelta')::numeric,
    coalesce((movement ->> 'meterDelta')::numeric, 0), movement -> 'lots', movement ->> 'reason', movement ->> 'sourceId',
    movement ->> 'createdBy', made_at, (movement ->> 'counted')::numeric,
    case when movement ->> 'counted' is not null
      then least((movement ->> 'countedAt')::timestamptz + behind, made_at) end,
    movement
  from jsonb_array_elements(p_movements) with ordinality list(movement, place)
  join public.korvel_branches branch on branch.id::text = movement ->> 'branchId'
    and branch.business_id::text = movement ->> 'businessId' and branch.id = any(own)
  cross join lateral (select least((movement ->> 'createdAt')::timestamptz + behind, now()) as made_at) at
  where not faults ? (movement ->> 'id')
  order by place
  on conflict do nothing;

  with given as (
    select movement, faults ->> (movement ->> 'id') as fault from jsonb_array_elements(p_movements) movement
  ), levels as (
    select distinct level.id, to_jsonb(level) as level from given join public.korvel_inventory level
      on level.business_id = korvel.uuid_or_null(movement ->> 'businessId')
      and level.branch_id = korvel.uuid_or_null(movement ->> 'branchId')
      and level.local_id = (movement ->> 'productId') || ':' || coalesce(movement ->> 'variantId', 'base')
    where fault is null
  )
  select jsonb_build_object(
    'levels', (select coalesce(jsonb_agg(level), '[]') from levels),
    'acceptedIds', coalesce(jsonb_agg(movement ->> 'id') filter (where fault is null), '[]'),
    'failures', coalesce(
      jsonb_agg(jsonb_build_object('id', movement ->> 'id', 'error', fault)) filter (where fault is not null), '[]'
    )
  ) into answer from given;
  return answer;
end
$$;
