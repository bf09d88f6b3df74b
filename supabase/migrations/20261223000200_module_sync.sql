-- How devices learn what changed. Every change of a synced table takes the next version number of its
-- dataset; a device remembers the last number it has seen and asks for what came after.
--
-- A table joins with one line: select korvel.sync_table('korvel_products', '{catalog}');

create table korvel.synced_tables (
  table_name text primary key,
  datasets text[] not null,
  -- SQL over a row `r`: the datasets that this very row belongs to.
  dataset_rule text not null,
  branch_column text,
  local_id_column text,
  parent_column text,
  business_column text not null
);

create table korvel.dataset_versions (
  business_id uuid not null references public.korvel_businesses on delete cascade,
  dataset text not null,
  version bigint not null,
  primary key (business_id, dataset)
);

-- The latest change of each record. An earlier one is of no use to anybody, so nothing ever has to be cleared.
create table korvel.changes (
  business_id uuid not null references public.korvel_businesses on delete cascade,
  dataset text not null,
  table_name text not null,
  entity_id uuid not null,
  branch_id text,
  version bigint not null,
  operation text not null,
  local_id text,
  parent_id text,
  changed_at timestamptz not null default now(),
  unique nulls not distinct (dataset, table_name, entity_id, branch_id)
);
create index changes_in_order on korvel.changes (business_id, dataset, version);

-- Devices subscribe to this table: one row says how far a dataset is for a business or a branch.
create table public.business_module_sync_heads (
  business_id uuid not null references public.korvel_businesses on delete cascade,
  module_key text not null default 'shared',
  scope_key text not null,
  dataset text not null,
  version bigint not null,
  updated_at timestamptz not null default now(),
  primary key (business_id, module_key, scope_key, dataset)
);

alter table korvel.synced_tables enable row level security;
alter table korvel.dataset_versions enable row level security;
alter table korvel.changes enable row level security;
grant select on korvel.changes, korvel.synced_tables to authenticated;
create policy "anyone signed in" on korvel.synced_tables for select to authenticated using (true);
create policy "members" on korvel.changes for select to authenticated
  using (business_id in (select korvel.readable_businesses()));
select korvel.share_with_members('business_module_sync_heads', '{}');
select korvel.announce_rows('business_module_sync_heads');

create function korvel.record_changes() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  synced korvel.synced_tables;
  rows_of text := 'select %s, %s as operation from %I r';
  picked text;
  changed text;
begin
  select * into synced from korvel.synced_tables where table_name = tg_table_name;
  picked := format(
    'r.%I as business_id, r.id as entity_id, %s as branch_id, %s as local_id, %s as parent_id, %s as datasets',
    synced.business_column,
    coalesce('r.' || quote_ident(synced.branch_column) || '::text', 'null::text'),
    coalesce('r.' || quote_ident(synced.local_id_column) || '::text', 'null::text'),
    coalesce('r.' || quote_ident(synced.parent_column) || '::text', 'null::text'),
    synced.dataset_rule
  );
  changed := format(rows_of, picked, quote_literal(tg_op), case tg_op when 'DELETE' then 'former' else 'latest' end);
  -- A record that moves to another branch is gone for the devices of the first.
  if tg_op = 'UPDATE' and synced.branch_column is not null then
    changed := changed || format(
      ' union all select %1$s, %2$L from former r join latest now on now.id = r.id
        where now.%3$I is distinct from r.%3$I',
      picked, 'DELETE', synced.branch_column
    );
  end if;
  execute format($query$
    with touched as materialized (
      select t.*, dataset, row_number() over (partition by t.business_id, dataset order by t.entity_id, t.operation) as place
      from (%s) t cross join unnest(t.datasets) dataset
      -- The records of a business that is being deleted go with it, and nobody has to hear of them.
      where exists (select from public.korvel_businesses business where business.id = t.business_id)
    ), counted as materialized (
      -- The number is taken under a lock that lasts until the end of the transaction, so that numbers
      -- become visible in their order and no device reads past a change that is still being written.
      insert into korvel.dataset_versions as v (business_id, dataset, version)
      select business_id, dataset, count(*) from touched group by business_id, dataset order by business_id, dataset
      on conflict (business_id, dataset) do update set version = v.version + excluded.version
      returning v.business_id, v.dataset, v.version
    ), numbered as materialized (
      select t.*, c.version - count(*) over (partition by t.business_id, t.dataset) + t.place as version
      from touched t join counted c using (business_id, dataset)
    ), logged as (
      insert into korvel.changes as c (
        business_id, dataset, table_name, entity_id, branch_id, version, operation, local_id, parent_id
      )
      select business_id, dataset, %L, entity_id, branch_id, version, operation, local_id, parent_id from numbered
      on conflict (dataset, table_name, entity_id, branch_id) do update set
        version = excluded.version, operation = excluded.operation, local_id = excluded.local_id,
        parent_id = excluded.parent_id, changed_at = excluded.changed_at
    )
    insert into public.business_module_sync_heads as h (business_id, scope_key, dataset, version)
    select business_id, coalesce('branch:' || branch_id, 'business:' || business_id), dataset, max(version)
    from numbered group by 1, 2, 3 order by 1, 2, 3
    on conflict (business_id, module_key, scope_key, dataset) do update
      set version = excluded.version, updated_at = now()
  $query$, changed, tg_table_name);
  return null;
end
$$;

-- Puts a table of `public` under sync: it needs the columns `id` (uuid) and `business_id`. A row without a
-- branch is for the whole business. Rows that are already there count as just changed.
create function korvel.sync_table(
  p_table text,
  p_datasets text[],
  p_branch_column text default 'branch_id',
  p_local_id_column text default null,
  p_parent_column text default null,
  p_dataset_rule text default null,
  p_business_column text default 'business_id'
) returns void language plpgsql set search_path = '' as $$
begin
  insert into korvel.synced_tables values (
    p_table, p_datasets, coalesce(p_dataset_rule, format('%L::text[]', p_datasets)), p_branch_column,
    p_local_id_column, p_parent_column, p_business_column
  );
  execute format(
    'create trigger sync_insert after insert on public.%1$I referencing new table as latest
       for each statement execute function korvel.record_changes();
     create trigger sync_update after update on public.%1$I referencing old table as former new table as latest
       for each statement execute function korvel.record_changes();
     create trigger sync_delete after delete on public.%1$I referencing old table as former
       for each statement execute function korvel.record_changes();
     update public.%1$I set id = id;',
    p_table
  );
end
$$;

-- A business's settings and its branches reach the other devices like any record: within a moment.
select korvel.sync_table('korvel_businesses', '{workspace}', p_branch_column => null, p_business_column => 'id');
select korvel.sync_table('korvel_branches', '{workspace}', p_branch_column => null);

-- The rows of one page, newest state, read under the caller's own rights.
create function korvel.read_records(p_table text, p_ids uuid[]) returns table (id uuid, record jsonb)
language plpgsql stable set search_path = '' as $$
begin
  return query execute format('select t.id, to_jsonb(t) from public.%I t where t.id = any($1)', p_table)
    using p_ids;
end
$$;

create function korvel.page_of_changes(
  p_business_id uuid, p_branch_id uuid, p_dataset text, p_after bigint, p_limit integer, p_with_deleted boolean
) returns table (change korvel.changes, record jsonb)
language sql stable set search_path = '' as $$
  with page as materialized (
    select c from korvel.changes c
    where c.business_id = p_business_id and c.dataset = p_dataset and c.version > p_after
      and (c.branch_id is null or c.branch_id = p_branch_id::text)
      and (p_with_deleted or c.operation <> 'DELETE')
    order by c.version limit p_limit
  ), records as (
    select t.table_name, found.id, found.record
    from (select (c).table_name, array_agg((c).entity_id) as ids from page group by 1) t
    cross join lateral korvel.read_records(t.table_name, t.ids) found
  )
  select page.c, records.record from page
  left join records on records.table_name = (page.c).table_name and records.id = (page.c).entity_id
  order by (page.c).version
$$;

create function public.business_module_sync_token(p_business_id uuid, p_branch_id uuid, p_module text)
returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object('datasets', coalesce(jsonb_agg(head order by head ->> 'dataset'), '[]'))
  from (
    select jsonb_build_object('dataset', dataset, 'version', max(version), 'retainedFrom', 0) as head
    from public.business_module_sync_heads
    where business_id = p_business_id and module_key in ('shared', p_module)
      and scope_key in ('business:' || p_business_id, 'branch:' || p_branch_id)
    group by dataset
  ) heads
$$;

create function public.business_module_pull_changes(
  p_business_id uuid, p_branch_id uuid, p_module text, p_dataset text, p_after bigint, p_limit integer default 500
) returns jsonb language sql stable set search_path = '' as $$
  with page as (
    select (change).*, record from korvel.page_of_changes(
      p_business_id, p_branch_id, p_dataset, p_after, least(greatest(p_limit, 1), 1000), true
    )
  )
  select jsonb_build_object(
    'changes', coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
        'version', version, 'module', 'shared', 'dataset', dataset, 'table', table_name, 'entityId', entity_id,
        'localId', local_id, 'parentId', parent_id, 'operation', operation, 'changedAt', changed_at,
        'tombstone', case when operation = 'DELETE' then jsonb_build_object('id', entity_id) end
      )) || case when operation = 'DELETE' then '{}' else jsonb_build_object('record', record) end
      order by version
      -- A record that the caller may not read is passed over.
    ) filter (where operation = 'DELETE' or record is not null), '[]'),
    'nextCursor', coalesce(max(version), p_after),
    'hasMore', count(*) = least(greatest(p_limit, 1), 1000),
    'requiresSnapshot', false
  ) from page
$$;

create function public.business_module_bootstrap_snapshot(
  p_business_id uuid, p_branch_id uuid, p_module text, p_dataset text, p_after text default '',
  p_limit integer default 500
) returns jsonb language sql stable set search_path = '' as $$
  with page as (
    select (change).*, record from korvel.page_of_changes(
      p_business_id, p_branch_id, p_dataset, coalesce(nullif(p_after, '')::bigint, 0),
      least(greatest(p_limit, 1), 1000), false
    )
  )
  select jsonb_build_object(
    'records', coalesce(jsonb_agg(
      jsonb_build_object('table', table_name, 'entityId', entity_id, 'record', record) order by version
    ) filter (where record is not null), '[]'),
    'snapshotVersion', coalesce(max(version), 0),
    'nextCursor', coalesce(max(version)::text, p_after),
    'hasMore', count(*) = least(greatest(p_limit, 1), 1000)
  ) from page
$$;

-- A dataset is on as soon as one of its tables is under sync.
create function public.business_module_sync_rollout_flags(
  p_business_id uuid, p_branch_id uuid, p_module text, p_app_version text default null
) returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object('flags', coalesce(jsonb_agg(
    jsonb_build_object('dataset', dataset, 'enabled', true) order by dataset
  ), '[]'))
  from (select distinct unnest(datasets) as dataset from korvel.synced_tables) on_now
  where p_business_id in (select korvel.readable_businesses())
$$;

create table korvel.sync_telemetry (
  event_id text primary key,
  auth_user_id uuid not null,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  event jsonb not null,
  received_at timestamptz not null default now()
);
alter table korvel.sync_telemetry enable row level security;

create function public.business_module_record_sync_telemetry(p_events jsonb) returns void
language sql security definer set search_path = '' as $$
  insert into korvel.sync_telemetry (event_id, auth_user_id, business_id, event)
  select event ->> 'eventId', auth.uid(), business.id, event
  from jsonb_array_elements(p_events) event
  join korvel.readable_businesses() business(id) on business.id::text = event ->> 'businessId'
  where event ->> 'eventId' is not null
  on conflict do nothing
$$;

grant execute on function
  korvel.read_records, korvel.page_of_changes, public.business_module_sync_token,
  public.business_module_pull_changes, public.business_module_bootstrap_snapshot,
  public.business_module_sync_rollout_flags, public.business_module_record_sync_telemetry
to authenticated;

-- Kitchen orders, tickets and the records of the editions travel as uploads of whole records.
create table public.korvel_vertical_sync_mutations (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_local_id text,
  entity_type text not null,
  entity_local_id text not null,
  operation text not null check (operation in ('upsert', 'delete')),
  payload jsonb not null default '{}',
  idempotency_key text not null unique,
  client_updated_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);

-- Kitchen records count their writes, and that count goes before any clock.
create function korvel.revision_of(p_record jsonb) returns numeric language sql immutable set search_path = '' as $$
  select case jsonb_typeof(p_record -> 'revision') when 'number' then (p_record ->> 'revision')::numeric end
$$;
grant execute on function korvel.revision_of to authenticated;

-- The copies of each record, first the one that holds.
create index korvel_vertical_sync_mutations_entity on public.korvel_vertical_sync_mutations (
  business_id, entity_local_id, entity_type, korvel.revision_of(payload) desc nulls last, client_updated_at desc,
  id desc
);
select korvel.share_with_members('korvel_vertical_sync_mutations', '{insert,update}');
select korvel.announce_rows('korvel_vertical_sync_mutations');

-- The hardware module has no dataset "operations": what all editions share reaches it through its own.
select korvel.sync_table(
  'korvel_vertical_sync_mutations',
  '{food_service,fitness,clinic,laundry,quotations,operations,hardware}',
  p_branch_column => 'branch_local_id',
  p_local_id_column => 'entity_local_id',
  p_dataset_rule => $rule$
    case
      when r.entity_type in ('unit_conversion', 'recipe', 'modifier_group', 'menu_item', 'operational_order',
        'preparation_ticket', 'preparation_journal', 'consumption_event') then '{food_service}'
      when r.entity_type = 'fitness_entitlement' then '{fitness}'
      when r.entity_type in ('clinic_service_order', 'clinic_privacy_policy') then '{clinic}'
      when r.entity_type in ('laundry_service', 'laundry_order') then '{laundry}'
      when r.entity_type = 'hardware_quotation' then '{quotations}'
      else '{operations,hardware}'
    end::text[]
  $rule$
);

create function public.business_module_vertical_projection_snapshot(
  p_business_id uuid, p_branch_id uuid, p_offset integer default 0, p_limit integer default 500
) returns jsonb language sql stable set search_path = '' as $$
  with page as (
    -- A new record only pushes others to a later page, so that paging repeats one but never skips one.
    select distinct on (entity_local_id, entity_type) *
    from public.korvel_vertical_sync_mutations
    where business_id = p_business_id and (branch_local_id is null or branch_local_id = p_branch_id::text)
    -- As devices choose, and as the index lies.
    order by entity_local_id, entity_type, korvel.revision_of(payload) desc nulls last, client_updated_at desc, id desc
    offset greatest(p_offset, 0) limit least(greatest(p_limit, 1), 1000) + 1
  ), numbered as (
    select *, row_number() over (order by entity_local_id, entity_type) as place from page
  )
  select jsonb_build_object(
    'rows', coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'entityType', entity_type, 'entityId', entity_local_id, 'operation', operation,
        'payload', payload, 'changedAt', client_updated_at
      ) order by place) filter (where place <= least(greatest(p_limit, 1), 1000)), '[]'),
    'hasMore', count(*) > least(greatest(p_limit, 1), 1000)
  ) from numbered
$$;

-- Raised by every reset of a branch's records: devices that remember a lower number clear theirs.
create table korvel.branch_reset_epochs (
  business_id uuid not null,
  branch_id uuid not null,
  reset_epoch bigint not null default 0,
  reset_at timestamptz not null default now(),
  primary key (business_id, branch_id),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
alter table korvel.branch_reset_epochs enable row level security;
grant select on korvel.branch_reset_epochs to authenticated;
create policy "members" on korvel.branch_reset_epochs for select to authenticated
  using (business_id in (select korvel.readable_businesses()));

create function public.korvel_get_branch_reset_epoch(p_business_id uuid, p_branch_id uuid)
returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object('resetEpoch', coalesce(max(reset_epoch), 0))
  from korvel.branch_reset_epochs where business_id = p_business_id and branch_id = p_branch_id
$$;

grant execute on function
  public.business_module_vertical_projection_snapshot, public.korvel_get_branch_reset_epoch
to authenticated;
