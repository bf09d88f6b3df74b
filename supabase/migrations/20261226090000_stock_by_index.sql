-- Each sale's upload read the stock of every item there is to answer with the few that it had changed: compared as texts, the
-- ids of business and branch were in no index.
create or replace function public.korvel_record_stock(p_movements jsonb, p_epochs jsonb default '{}', p_sent_at timestamptz default null)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  own uuid[] := array(
    select branch.id from korvel.own_branches() own join public.korvel_branches branch on branch.id = own
    where branch.business_id in (select korvel.writable_businesses())
  );
  behind constant interval := case when abs(extract(epoch from now() - p_sent_at)) > 60 then now() - p_sent_at else '0' end;
  answer jsonb;
begin
  perform korvel.require_epoch(branch.business_id, branch.id, epoch.value::bigint)
  from jsonb_each_text(p_epochs) epoch join public.korvel_branches branch on branch.id::text = epoch.key
  where branch.id = any(own);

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
