-- Stock is the sum of its movements. Devices send movements, each once; the cloud counts them and tells everybody what is
-- in stock by then, so that two devices which move the same goods end with the same number.

create table public.korvel_inventory_movements (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  local_id text not null,
  product_id uuid not null,
  variant_id uuid,
  type text not null,
  quantity_delta numeric not null,
  meter_delta numeric not null default 0,
  lots jsonb,
  reason text,
  source_id text,
  created_by text,
  auth_user_id uuid default auth.uid(),
  created_at timestamptz not null,
  updated_at timestamptz not null default now(),
  record_payload jsonb not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, branch_id, local_id)
);
-- What has a cause happened once, whichever device tells of it.
create unique index korvel_inventory_movements_cause on public.korvel_inventory_movements (
  business_id, branch_id, source_id, type, product_id, coalesce(variant_id, product_id)
) where source_id is not null;
create index korvel_inventory_movements_newest on public.korvel_inventory_movements (
  business_id, branch_id, product_id, created_at desc
);
select korvel.share_with_members('korvel_inventory_movements', '{}', 'inventory');

alter table public.korvel_inventory
  add lots jsonb not null default '{}',
  add peak_stock numeric not null default 0,
  add stock_type text not null default 'in_stock',
  add entered_at timestamptz,
  add revision bigint not null default 0;
-- Only movements change what is in stock.
drop policy "members insert" on public.korvel_inventory;
drop policy "members update" on public.korvel_inventory;
revoke insert, update on public.korvel_inventory from authenticated;
select korvel.sync_table('korvel_inventory', '{inventory}', p_local_id_column => 'local_id');

-- Adds what movements did to the expiry batches of an item. What was said last of a batch holds.
create function korvel.count_lots(p_lots jsonb, p_movements jsonb) returns jsonb
language plpgsql immutable set search_path = '' as $$
declare
  counted jsonb := p_lots;
  change record;
  lot jsonb;
begin
  for change in
    select movement ->> 'type' as type, entry ->> 'lotId' as id, (entry ->> 'quantityDelta')::numeric as delta,
      entry -> 'details' as details, movement ->> 'createdAt' as at
    from jsonb_array_elements(p_movements) movement, jsonb_array_elements(movement -> 'lots') entry
  loop
    lot := coalesce(counted -> change.id, jsonb_build_object(
      'quantity', 0, 'received', 0, 'sold', 0, 'transferred', 0, 'source', 'adjustment', 'receivedAt', change.at
    )) || coalesce(change.details, '{}');
    counted := counted || jsonb_build_object(change.id, lot || jsonb_build_object(
      'quantity', (lot ->> 'quantity')::numeric + change.delta,
      'received', (lot ->> 'received')::numeric
        + case when change.type in ('sale', 'void_reversal') then 0 else greatest(change.delta, 0) end,
      'sold', (lot ->> 'sold')::numeric - case when change.type in ('sale', 'void_reversal') then change.delta else 0 end,
      'transferred', (lot ->> 'transferred')::numeric - case change.type when 'transfer_out' then change.delta else 0 end
    ));
  end loop;
  return counted;
end
$$;

create function korvel.count_movements() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.korvel_inventory as level (
    business_id, branch_id, local_id, product_id, variant_id, current_stock, current_meters, peak_stock, lots, stock_type,
    entered_at, last_movement_at, recomputed_at, revision
  )
  select business_id, branch_id, product_id || ':' || coalesce(variant_id::text, 'base'), product_id, variant_id,
    sum(quantity_delta), sum(meter_delta), greatest(sum(quantity_delta), 0),
    korvel.count_lots('{}', coalesce(jsonb_agg(record_payload order by created_at) filter (where lots is not null), '[]')),
    coalesce((array_agg(case type when 'transfer_in' then 'transferred' else 'in_stock' end order by created_at desc)
      filter (where quantity_delta > 0))[1], 'in_stock'),
    min(created_at) filter (where quantity_delta > 0), max(created_at), now(), count(*)
  from added group by business_id, branch_id, product_id, variant_id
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
    stock_type = case when excluded.entered_at is null then level.stock_type else excluded.stock_type end,
    entered_at = coalesce(level.entered_at, excluded.entered_at),
    last_movement_at = greatest(level.last_movement_at, excluded.last_movement_at),
    recomputed_at = now(), updated_at = now(), revision = level.revision + excluded.revision;
  return null;
end
$$;
create trigger count_movements after insert on public.korvel_inventory_movements
  referencing new table as added for each statement execute function korvel.count_movements();

create function korvel.fault_of_movement(p_movement jsonb) returns text language sql immutable set search_path = '' as $$
  select case
    when korvel.uuid_or_null(p_movement ->> 'productId') is null then 'This movement names no product.'
    when jsonb_typeof(p_movement -> 'quantityDelta') is distinct from 'number' then 'This movement has no quantity.'
    when p_movement ->> 'type' is null or p_movement ->> 'createdAt' is null then 'This movement is not complete.'
  end
$$;

create function public.korvel_record_stock(p_movements jsonb, p_epochs jsonb default '{}') returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  own uuid[] := array(
    select branch.id from korvel.own_branches() own join public.korvel_branches branch on branch.id = own
    where branch.business_id in (select korvel.writable_businesses())
  );
  answer jsonb;
begin
  perform korvel.require_epoch(branch.business_id, branch.id, epoch.value::bigint)
  from jsonb_each_text(p_epochs) epoch join public.korvel_branches branch on branch.id::text = epoch.key
  where branch.id = any(own);

  insert into public.korvel_inventory_movements (
    business_id, branch_id, local_id, product_id, variant_id, type, quantity_delta, meter_delta, lots, reason, source_id,
    created_by, created_at, record_payload
  )
  select branch.business_id, branch.id, movement ->> 'id', (movement ->> 'productId')::uuid,
    (movement ->> 'variantId')::uuid, movement ->> 'type', (movement ->> 'quantityDelta')::numeric,
    coalesce((movement ->> 'meterDelta')::numeric, 0), movement -> 'lots', movement ->> 'reason', movement ->> 'sourceId',
    movement ->> 'createdBy', least((movement ->> 'createdAt')::timestamptz, now()), movement
  from jsonb_array_elements(p_movements) with ordinality list(movement, place)
  join public.korvel_branches branch on branch.id::text = movement ->> 'branchId'
    and branch.business_id::text = movement ->> 'businessId' and branch.id = any(own)
  where korvel.fault_of_movement(movement) is null
  order by place
  on conflict do nothing;

  with given as (
    select movement, case
      when (movement ->> 'branchId')::uuid = any(own) then korvel.fault_of_movement(movement)
      else 'You may not change the stock of this branch.'
    end as fault
    from jsonb_array_elements(p_movements) movement
  ), levels as (
    select distinct level.id, to_jsonb(level) as level from given join public.korvel_inventory level
      on level.business_id::text = movement ->> 'businessId' and level.branch_id::text = movement ->> 'branchId'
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
grant execute on function public.korvel_record_stock to authenticated;
