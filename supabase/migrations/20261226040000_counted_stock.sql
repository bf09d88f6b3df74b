-- A count says how much lies on the shelf at one moment. Whatever was sold or received before it is in that number, also
-- what another till, without a network by then, tells of later; whatever happened after it is not. So the newest count of
-- an item fixes its stock, and what arrives out of turn is made good by a movement of the cloud's own.

alter table public.korvel_inventory_movements
  -- Of a count: how much there was, and when. Of what makes good for it: its time alone.
  add counted numeric,
  add counted_at timestamptz;
alter table public.korvel_inventory
  add counted_at timestamptz,
  -- What the newest count has found missing, by expiry batch: less of it, the more sales turn up that explain it.
  add counted_lots jsonb not null default '[]';

-- The goods of a list of batches between two quantities, counted from its beginning.
create function korvel.part_of_lots(p_lots jsonb, p_from numeric, p_to numeric) returns jsonb
language sql immutable set search_path = '' as $$
  select coalesce(jsonb_agg(
    jsonb_build_object('lotId', id, 'quantityDelta', least(ends, p_to) - greatest(starts, p_from)) order by place
  ), '[]')
  from (
    select lot -> 'lotId' as id, place, sum(quantity) over (order by place) - quantity as starts,
      sum(quantity) over (order by place) as ends
    from jsonb_array_elements(case jsonb_typeof(p_lots) when 'array' then p_lots else '[]' end)
      with ordinality list(lot, place), lateral (select (lot ->> 'quantityDelta')::numeric as quantity) counted
    where quantity > 0
  ) placed
  where least(ends, p_to) > greatest(starts, p_from)
$$;

-- What is on the shelf, in the order in which missing goods are taken off the list: those that would last longest first.
create function korvel.stocked_lots(p_lots jsonb) returns jsonb language sql immutable set search_path = '' as $$
  select coalesce(jsonb_agg(
    jsonb_build_object('lotId', id, 'quantityDelta', lot -> 'quantity')
    order by coalesce(nullif(lot ->> 'expiryDate', ''), '9999-12-31') desc, lot ->> 'receivedAt' desc
  ), '[]')
  from jsonb_each(p_lots) known(id, lot) where (lot ->> 'quantity')::numeric > 0
$$;

create function korvel.against(p_lots jsonb) returns jsonb language sql immutable set search_path = '' as $$
  select coalesce(jsonb_agg(
    jsonb_build_object('lotId', lot -> 'lotId', 'quantityDelta', -(lot ->> 'quantityDelta')::numeric)
  ), '[]')
  from jsonb_array_elements(case jsonb_typeof(p_lots) when 'array' then p_lots else '[]' end) lot
$$;

create function korvel.quantity_of(p_lots jsonb) returns numeric language sql immutable set search_path = '' as $$
  select coalesce(sum((lot ->> 'quantityDelta')::numeric), 0) from jsonb_array_elements(p_lots) lot
$$;

create function korvel.settle_counts() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  item record;
  missing jsonb;
  lots jsonb;
  difference numeric;
  name text;
begin
  -- `count_movements` has counted them in by now, and holds the items until the end of the transaction.
  for item in
    select level.id, level.business_id, level.branch_id, level.product_id, level.variant_id, level.current_stock,
      level.lots, level.counted_lots, newest.counted, newest.lots as taken,
      greatest(level.counted_at, newest.counted_at) as counted_at, late.quantity as late, late.lots as late_lots
    from (
      -- Most uploads bring nothing but news, and are through here.
      select distinct known.id, known.business_id, known.branch_id, known.product_id, known.variant_id
      from added join public.korvel_inventory known
        on known.business_id = added.business_id and known.branch_id = added.branch_id
        and known.local_id = added.product_id || ':' || coalesce(added.variant_id::text, 'base')
      where added.counted is not null or (added.counted_at is null and added.created_at <= known.counted_at)
    ) moved
    join public.korvel_inventory level using (id)
    left join lateral (
      select * from added where counted is not null and counted_at >= coalesce(level.counted_at, '-infinity')
        and business_id = moved.business_id and branch_id = moved.branch_id
        and product_id = moved.product_id and variant_id is not distinct from moved.variant_id
      order by counted_at desc, created_at desc limit 1
    ) newest on true
    left join lateral (
      select sum(quantity_delta) as quantity, coalesce(jsonb_agg(lot) filter (where lot is not null), '[]') as lots
      from (
        select case when place = 1 or place is null then quantity_delta end as quantity_delta, lot
        from added left join lateral jsonb_array_elements(
          case jsonb_typeof(added.lots) when 'array' then added.lots else '[]' end
        ) with ordinality list(lot, place) on true
        where coalesce(counted_at, created_at) <= level.counted_at and (counted_at is null or counted is not null)
          and business_id = moved.business_id and branch_id = moved.branch_id
          and product_id = moved.product_id and variant_id is not distinct from moved.variant_id
      ) told
    ) late on newest.id is null
    where newest.id is not null or late.quantity is not null
  loop
    if item.counted is null then
      difference := -item.late;
      missing := item.counted_lots;
    else
      select item.counted - item.current_stock + coalesce(sum(quantity_delta), 0) into difference
      from public.korvel_inventory_movements
      where business_id = item.business_id and branch_id = item.branch_id and product_id = item.product_id
        and variant_id is not distinct from item.variant_id
        and created_at > item.counted_at and coalesce(counted_at, created_at) > item.counted_at;
      missing := korvel.against(item.taken);
    end if;

    if difference > 0 then
      -- What the count has missed was sold: it goes back to where the count took it from.
      lots := korvel.part_of_lots(missing, 0, difference);
      missing := korvel.part_of_lots(missing, difference, 'infinity');
      lots := lots || korvel.part_of_lots(korvel.against(item.late_lots), 0, difference - korvel.quantity_of(lots));
    elsif difference < 0 then
      -- First what has no known expiry, which is what the count had found too much.
      lots := korvel.stocked_lots(item.lots);
      lots := korvel.against(korvel.part_of_lots(
        lots, 0, -difference - greatest(0, item.current_stock - korvel.quantity_of(lots))
      ));
    end if;
    update public.korvel_inventory set counted_at = item.counted_at, counted_lots = missing where id = item.id;

    if difference <> 0 then
      name := gen_random_uuid();
      insert into public.korvel_inventory_movements (
        business_id, branch_id, local_id, product_id, variant_id, type, quantity_delta, lots, reason, created_at,
        counted_at, record_payload
      ) values (
        item.business_id, item.branch_id, name, item.product_id, item.variant_id, 'stock_count', difference, lots,
        'Was in the count already', now(), item.counted_at,
        jsonb_strip_nulls(jsonb_build_object(
          'id', name, 'businessId', item.business_id, 'branchId', item.branch_id, 'productId', item.product_id,
          'variantId', item.variant_id, 'type', 'stock_count', 'quantityDelta', difference, 'lots', lots,
          'reason', 'Was in the count already', 'createdAt', now(), 'updatedAt', now()
        ))
      );
    end if;
  end loop;
  return null;
end
$$;
-- Named to run behind `count_movements`.
create trigger settle_counts after insert on public.korvel_inventory_movements
  referencing new table as added for each statement execute function korvel.settle_counts();

-- The cloud counts a transfer when it hears of it, which may be days after the goods were put on the shelf.
create function korvel.date_transferred() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.created_at := least(new.created_at, (
    select case
      when new.branch_id = t.source_branch_id and new.quantity_delta < 0 then t.dispatched_at
      when new.branch_id = t.target_branch_id and new.quantity_delta > 0 then t.received_at
    end
    from public.korvel_inventory_transfers t
    where t.id = korvel.transfer_of(new.source_id) and t.business_id = new.business_id and not exists (
      select from public.korvel_inventory_movements moved
      where moved.source_id like 'transfer:%' and korvel.transfer_of(moved.source_id) = t.id
        and moved.branch_id = new.branch_id and moved.product_id = new.product_id
        and moved.variant_id is not distinct from new.variant_id
    )
  ));
  return new;
end
$$;
create trigger date_transferred before insert on public.korvel_inventory_movements
  for each row when (new.source_id like 'transfer:%') execute function korvel.date_transferred();

-- Devices say what time it is for them: a clock that is wrong by more than a slow line takes is put right.
drop function public.korvel_record_stock(jsonb, jsonb);
create function public.korvel_record_stock(p_movements jsonb, p_epochs jsonb default '{}', p_sent_at timestamptz default null)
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
