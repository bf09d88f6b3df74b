-- How devices learn what changed, and how they write. Every change of a synced table takes the next version number of its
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
  -- Null until its transaction ends.
  version bigint,
  operation text not null,
  local_id text,
  parent_id text,
  changed_at timestamptz not null default now(),
  unique nulls not distinct (business_id, dataset, table_name, entity_id, branch_id)
);
create index changes_in_order on korvel.changes (business_id, dataset, version);
create index changes_without_version on korvel.changes (business_id) where version is null;

-- What the till works with comes first to a device that joins: otherwise the few such records would be looked for among all of the
-- history. The condition stands in `changes_before` as well.
create index changes_needed_first on korvel.changes (business_id, dataset, version) where table_name <> all (array[
  'korvel_credit_transactions', 'korvel_loyalty_entries', 'korvel_remittance_parts', 'korvel_transactions',
  'korvel_sale_refunds', 'korvel_payment_intents', 'korvel_cash_shifts', 'korvel_drawer_deductions',
  'korvel_drawer_collections', 'korvel_remittances', 'korvel_attendance_entries', 'korvel_customer_events',
  'korvel_operational_orders', 'korvel_preparation_tickets', 'korvel_consumption_events'
]);

-- Devices subscribe to this table: one row says how far a dataset is for a business or a branch.
create table public.business_module_sync_heads (
  -- The key says nothing: the hosted service tells everybody who asks that a row was deleted, and its key.
  id uuid not null default gen_random_uuid() primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  module_key text not null default 'shared',
  scope_key text not null,
  dataset text not null,
  version bigint not null,
  updated_at timestamptz not null default now(),
  unique (business_id, module_key, scope_key, dataset)
);

-- One row for a running transaction that has changed a synced table: its commit is what the numbering waits for.
create table korvel.changing_transactions (id xid8 primary key);
alter table korvel.synced_tables enable row level security;
alter table korvel.dataset_versions enable row level security;
alter table korvel.changes enable row level security;
alter table korvel.changing_transactions enable row level security;
grant select on korvel.changes, korvel.synced_tables to authenticated;
create policy "anyone signed in" on korvel.synced_tables for select to authenticated using (true);

-- Where the caller reads any kind of records. Of a deleted one only its ids are left, and nothing says any more of which kind it
-- was.
create function korvel.known_places() returns setof text
language sql stable security definer set search_path = '' as $$
  select place::text from korvel.places() place
  union
  select branch.id::text
  from korvel.places() place
  join public.korvel_branches home on home.id = place
  join public.korvel_businesses business on business.id = home.business_id
  join public.korvel_branches branch on branch.business_id = business.id
  where business.settings #> array['receiptProfile', 'workspaceMainVisibility', home.id::text, branch.id::text]
    @? '$.* ? (@ == true)'
$$;
grant execute on function korvel.known_places to authenticated;
create policy "members" on korvel.changes for select to authenticated
  using (coalesce(branch_id, business_id::text) in (select korvel.known_places()));
create policy "members read" on public.business_module_sync_heads for select to authenticated
  using (business_id in (select korvel.places()));
select korvel.guard_table('business_module_sync_heads'), korvel.announce_rows('business_module_sync_heads');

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
      ' union all select %1$s, %2$L from former r left join latest now on now.id = r.id and now.%4$I = r.%4$I
        where now.%3$I is distinct from r.%3$I',
      picked, 'DELETE', synced.branch_column, synced.business_column
    );
  end if;
  execute format($query$
    insert into korvel.changes as c (
      business_id, dataset, table_name, entity_id, branch_id, operation, local_id, parent_id, changed_at
    )
    select
      t.business_id, dataset, %L, t.entity_id, t.branch_id, t.operation, t.local_id, t.parent_id, clock_timestamp()
    from (%s) t cross join unnest(t.datasets) dataset
    -- The records of a business that is being deleted go with it, and nobody has to hear of them.
    where exists (select from public.korvel_businesses business where business.id = t.business_id)
    on conflict (business_id, dataset, table_name, entity_id, branch_id) do update set
      version = null, operation = excluded.operation,
      local_id = excluded.local_id, parent_id = excluded.parent_id, changed_at = excluded.changed_at
  $query$, tg_table_name, changed);
  insert into korvel.changing_transactions values (pg_current_xact_id()) on conflict do nothing;
  return null;
end
$$;

-- A dataset's next number is locked until the transaction that took it is committed. Taken with each statement, two
-- transactions that change the same records in another order would wait for each other, and one of them be broken off. So a
-- change gets its number last, when its transaction has every other lock that it needs.
create function korvel.number_changes() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from korvel.changing_transactions where id = new.id;
  -- Nobody sees the unnumbered changes of another transaction.
  with counted as (
    insert into korvel.dataset_versions as v (business_id, dataset, version)
    select business_id, dataset, count(*) from korvel.changes where version is null group by 1, 2 order by 1, 2
    on conflict (business_id, dataset) do update set version = v.version + excluded.version
    returning v.business_id, v.dataset, v.version
  ), placed as (
    select c.ctid as place, counted.version + 1 - row_number() over (
        partition by c.business_id, c.dataset order by c.changed_at desc, c.entity_id desc, c.operation desc
      ) as version
    from korvel.changes c join counted using (business_id, dataset) where c.version is null
  ), numbered as (
    update korvel.changes c set version = placed.version from placed where c.ctid = placed.place
    returning c.business_id, c.branch_id, c.dataset, c.version
  )
  insert into public.business_module_sync_heads as h (business_id, scope_key, dataset, version)
  select business_id, coalesce('branch:' || branch_id, 'business:' || business_id), dataset, max(version)
  from numbered group by 1, 2, 3 order by 1, 2, 3
  on conflict (business_id, module_key, scope_key, dataset) do update
    set version = excluded.version, updated_at = now();
  return null;
end
$$;
create constraint trigger number_changes after insert on korvel.changing_transactions
  deferrable initially deferred for each row execute function korvel.number_changes();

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

-- What a device reads.

-- The rows of one page, newest state, read under the caller's own rights.
create function korvel.read_records(p_business_id uuid, p_table text, p_ids uuid[]) returns table (id uuid, record jsonb)
language plpgsql stable set search_path = '' as $$
begin
  return query execute format(
    'select t.id, to_jsonb(t) from public.%I t where t.%I = $1 and t.id = any($2)', p_table,
    (select business_column from korvel.synced_tables where table_name = p_table)
  ) using p_business_id, p_ids;
end
$$;

-- A page ends where it gets heavy, too: a hand-over lists its receipts, and 500 of them in one answer are more than a phone
-- takes in on a slow line.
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
    cross join lateral korvel.read_records(p_business_id, t.table_name, t.ids) found
  ), weighed as (
    select page.c, records.record, sum(octet_length(records.record::text)) over (
      order by (page.c).version rows between unbounded preceding and 1 preceding
    ) as before
    from page left join records on records.table_name = (page.c).table_name and records.id = (page.c).entity_id
  )
  select c, record from weighed where coalesce(before, 0) < 2000000 order by (c).version
$$;

create function korvel.has_changes_after(
  p_business_id uuid, p_branch_id uuid, p_dataset text, p_after bigint, p_with_deleted boolean
) returns boolean language sql stable set search_path = '' as $$
  select exists (
    select from korvel.changes c
    where c.business_id = p_business_id and c.dataset = p_dataset and c.version > p_after
      and (c.branch_id is null or c.branch_id = p_branch_id::text)
      and (p_with_deleted or c.operation <> 'DELETE')
  )
$$;

-- What the caller reads nothing of, wages for one. A device that read past it would never give it to whoever may see it later, or
-- signs in there next: it is told, and removes what it has. Who has no place in the business any more leaves what a PIN opens to
-- those who still work there.
create function korvel.closed_datasets(p_business_id uuid) returns text[]
language sql stable security definer set search_path = '' as $$
  with held as materialized (
    select right_key from korvel.rights_to_read() where place = p_business_id
    union
    select right_key from korvel.role_rights
    where role_id = 'quick_pin' and not exists (select from korvel.places() place where place = p_business_id)
  )
  select array(
    select distinct dataset from korvel.kinds
    -- Everybody hears of the business itself, and of its branches.
    where dataset <> 'workspace' and not rights -> 'read' ?| array(select right_key from held) order by 1
  )
$$;

create function public.business_module_sync_token(p_business_id uuid, p_branch_id uuid, p_module text)
returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'datasets', coalesce(jsonb_agg(head order by head ->> 'dataset'), '[]'),
    'closed', to_jsonb(closed)
  )
  from korvel.closed_datasets(p_business_id) closed left join lateral (
    select jsonb_build_object('dataset', dataset, 'version', max(version), 'retainedFrom', 0) as head
    from public.business_module_sync_heads
    where business_id = p_business_id and module_key in ('shared', p_module)
      and scope_key in ('business:' || p_business_id, 'branch:' || p_branch_id)
      and dataset <> all (closed)
    group by dataset
  ) heads on true
  group by closed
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
    'hasMore', coalesce(korvel.has_changes_after(p_business_id, p_branch_id, p_dataset, max(version), true), false),
    'requiresSnapshot', false
  ) from page
$$;

-- A device that joins gets first what the till works with, then what balances are made of, and last the history: the newest
-- of it at once, and the rest while people already sell there.
create function korvel.changes_before(
  p_business_id uuid, p_branch_id uuid, p_dataset text, p_place integer, p_before bigint, p_limit integer
) returns setof korvel.changes language plpgsql stable set search_path = '' as $$
declare
  -- Without all of them nobody knows what a customer owes, or has collected.
  balances constant text[] := array[
    'korvel_credit_transactions', 'korvel_loyalty_entries', 'korvel_remittance_parts'
  ];
  -- A hand-over comes before the cash that it took: no drawer seems to hold it again.
  history constant text[] := array[
    'korvel_transactions', 'korvel_sale_refunds', 'korvel_payment_intents', 'korvel_cash_shifts',
    'korvel_drawer_deductions', 'korvel_drawer_collections', 'korvel_remittances', 'korvel_attendance_entries',
    'korvel_customer_events', 'korvel_operational_orders', 'korvel_preparation_tickets', 'korvel_consumption_events'
  ];
begin
  -- The tables have to be in the text: the index is for those.
  return query execute format(
    'select * from korvel.changes
     where business_id = $1 and dataset = $2 and version < $3 and (branch_id is null or branch_id = $4)
       and operation <> ''DELETE'' and table_name %s (%L::text[])
     order by version desc limit $5',
    case p_place when 0 then '<> all' else '= any' end,
    case p_place when 0 then balances || history when 1 then balances else history end
  ) using p_business_id, p_dataset, p_before, p_branch_id::text, p_limit;
end
$$;

-- `p_after` is where the last page has ended: its place, and the version of its last record.
create function public.business_module_bootstrap_snapshot(
  p_business_id uuid, p_branch_id uuid, p_module text, p_dataset text, p_after text default '', p_limit integer default 500
) returns jsonb language plpgsql stable set search_path = '' as $$
declare
  newest constant bigint := 9223372036854775807;
  place integer := case when p_after like '%:%' then split_part(p_after, ':', 1)::integer else 0 end;
  before bigint := case when p_after like '%:%' then split_part(p_after, ':', 2)::bigint else newest end;
  records jsonb;
  newest_here bigint;
  reached bigint;
begin
  with page as materialized (
    select * from korvel.changes_before(
      p_business_id, p_branch_id, p_dataset, place, before, least(greatest(p_limit, 1), 1000)
    )
  ), found as (
    select tables.table_name, read.id, read.record
    from (select table_name, array_agg(entity_id) as ids from page group by 1) tables
    cross join lateral korvel.read_records(p_business_id, tables.table_name, tables.ids) read
  ), weighed as (
    select page.table_name, page.entity_id, page.version, found.record, sum(octet_length(found.record::text)) over (
      order by page.version desc rows between unbounded preceding and 1 preceding
    ) as above
    from page left join found on found.table_name = page.table_name and found.id = page.entity_id
  )
  select coalesce(jsonb_agg(
      jsonb_build_object('table', table_name, 'entityId', entity_id, 'record', record) order by version desc
    ) filter (where record is not null), '[]'), max(version), min(version)
  into records, newest_here, reached from weighed where coalesce(above, 0) < 2000000;

  before := coalesce(reached, 0);
  while place <= 2 and not exists (
    select from korvel.changes_before(p_business_id, p_branch_id, p_dataset, place, before, 1)
  ) loop
    place := place + 1;
    before := newest;
  end loop;
  return jsonb_build_object(
    'records', records, 'snapshotVersion', newest_here, 'nextCursor', place || ':' || before,
    'hasMore', place <= 2,
    -- What is left is history older than what was given.
    'canWait', place = 2 and before < newest
  );
end
$$;

-- A dataset is on as soon as one of its tables is under sync.
create function public.business_module_sync_rollout_flags(
  p_business_id uuid, p_branch_id uuid, p_module text, p_app_version text default null
) returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object('flags', coalesce(jsonb_agg(
    jsonb_build_object('dataset', dataset, 'enabled', true) order by dataset
  ), '[]'))
  from (select distinct unnest(datasets) as dataset from korvel.synced_tables) on_now
  where p_business_id in (select korvel.places())
$$;

-- Every pull of every device leaves a line here. A month of them is enough to see what is slow; more would fill the project.
create table korvel.sync_telemetry (
  event_id text not null,
  auth_user_id uuid not null,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  event jsonb not null,
  received_at timestamptz not null default now(),
  primary key (business_id, event_id)
);

create index sync_telemetry_age on korvel.sync_telemetry (business_id, received_at);
alter table korvel.sync_telemetry enable row level security;

create function public.business_module_record_sync_telemetry(p_events jsonb) returns void
language sql security definer set search_path = '' as $$
  delete from korvel.sync_telemetry
  where business_id in (select korvel.places()) and received_at < now() - interval '30 days';
  insert into korvel.sync_telemetry (event_id, auth_user_id, business_id, event)
  select event ->> 'eventId', auth.uid(), business.id, event
  from jsonb_array_elements(p_events) event
  join korvel.places() business(id) on business.id::text = event ->> 'businessId'
  where event ->> 'eventId' is not null
  on conflict do nothing
$$;

-- Resets. What a branch had before one must not come back with a device that was away, or whose upload was under way. So an
-- upload says in which epoch its change was made, and an earlier one is refused with the code KE001.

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
  using (business_id in (select korvel.places()));

create function public.korvel_get_branch_reset_epoch(p_business_id uuid, p_branch_id uuid)
returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object('resetEpoch', coalesce(max(reset_epoch), 0))
  from korvel.branch_reset_epochs where business_id = p_business_id and branch_id = p_branch_id
$$;

create function korvel.reset_lock(p_branch_id uuid) returns bigint language sql immutable set search_path = '' as $$
  select hashtextextended('reset of ' || p_branch_id, 0)
$$;

-- Called by whatever takes in records of a branch, before it writes. Null: a record of the whole business, which no
-- reset removes, or a write of the cloud itself.
create function korvel.require_epoch(p_business_id uuid, p_branch_id uuid, p_epoch bigint) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if p_branch_id is null or p_epoch is null then
    return;
  end if;
  -- A reset waits for the uploads that are under way, and those that come after wait for the reset.
  perform pg_advisory_xact_lock_shared(korvel.reset_lock(p_branch_id));
  if exists (
    select from korvel.branch_reset_epochs
    where business_id = p_business_id and branch_id = p_branch_id and reset_epoch > p_epoch
  ) then
    raise exception 'The records of this branch were reset after this change.' using errcode = 'KE001';
  end if;
end
$$;

-- A reset raises the epoch first and deletes then: once it has begun, nothing earlier is written.
create function korvel.hold_uploads() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(korvel.reset_lock(new.branch_id));
  return new;
end
$$;
create trigger hold_uploads before insert or update on korvel.branch_reset_epochs
  for each row execute function korvel.hold_uploads();

-- Open devices hear of a reset with the branch's own row, and clear what they hold of it at once.
create function korvel.announce_reset() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_branches set updated_at = now() where id = new.branch_id;
  return null;
end
$$;
create trigger announce_reset after insert or update on korvel.branch_reset_epochs
  for each row execute function korvel.announce_reset();

-- Two copies of a record that were changed apart become one, by the rule that devices follow as well: what the sender
-- changed since `p_base` is the sender's, everything else stays as it is here. Lists of things with ids are merged thing
-- by thing, and what either side removed stays away.

create function korvel.is_list_of_items(p_list jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select jsonb_typeof(p_list) = 'array' and (
    select count(*) filter (where jsonb_typeof(item -> 'id') in ('string', 'number')) = count(*)
      and count(distinct item -> 'id') = count(*)
    from jsonb_array_elements(case jsonb_typeof(p_list) when 'array' then p_list else '[]' end) item
  )
$$;

create function korvel.items_of(p_list jsonb) returns table (id jsonb, item jsonb, place bigint)
language sql immutable set search_path = '' as $$
  select item -> 'id', item, place from jsonb_array_elements(coalesce(p_list, '[]')) with ordinality found(item, place)
$$;

create function korvel.merge_items(p_base jsonb, p_mine jsonb, p_theirs jsonb) returns jsonb
language plpgsql immutable set search_path = '' as $$
declare
  is_reordered boolean := (
    select array_agg(mine.id order by mine.place) <> array_agg(mine.id order by base.place)
    from korvel.items_of(p_mine) mine join korvel.items_of(p_base) base using (id)
  );
begin
  return (
    select coalesce(jsonb_agg(merged order by place, later_place) filter (where merged is not null), '[]')
    from (
      select
        case
          when mine.item is not null and theirs.item is not null
            then korvel.merge_fields(base.item, mine.item, theirs.item)
          when base.item is null then coalesce(mine.item, theirs.item)
        end as merged,
        case when is_reordered then mine.place else theirs.place end as place,
        case when is_reordered then theirs.place else mine.place end as later_place
      from korvel.items_of(p_mine) mine
      full join korvel.items_of(p_theirs) theirs using (id)
      left join korvel.items_of(p_base) base using (id)
    ) items
  );
end
$$;

create function korvel.merge_field(p_base jsonb, p_mine jsonb, p_theirs jsonb) returns jsonb
language plpgsql immutable set search_path = '' as $$
begin
  return case
    when p_mine is not distinct from p_base then p_theirs
    when p_theirs is not distinct from p_base then p_mine
    when jsonb_typeof(p_mine) = 'object' and jsonb_typeof(p_theirs) = 'object'
      and coalesce(jsonb_typeof(p_base), 'object') = 'object' then korvel.merge_fields(p_base, p_mine, p_theirs)
    when korvel.is_list_of_items(p_mine) and korvel.is_list_of_items(p_theirs)
      and coalesce(korvel.is_list_of_items(p_base), true) then korvel.merge_items(p_base, p_mine, p_theirs)
    else p_mine
  end;
end
$$;

create function korvel.merge_fields(p_base jsonb, p_mine jsonb, p_theirs jsonb) returns jsonb
language sql immutable set search_path = '' as $$
  select coalesce(jsonb_object_agg(field, merged) filter (where merged is not null), '{}')
  from (select jsonb_object_keys(p_mine) union select jsonb_object_keys(p_theirs)) fields(field)
  cross join lateral korvel.merge_field(p_base -> field, p_mine -> field, p_theirs -> field) merged
$$;

-- How devices write their records, whatever the table: in batches, and of a record that exists only what was changed, so
-- that a change made on an old copy keeps what others have changed since.

-- Holds the records for this transaction, in an order that is the same for everybody, and answers which exist: those too
-- that the caller may not see, because a change of such a record is refused and not taken for a new one.
create function korvel.hold_records(p_business_id uuid, p_table text, p_ids uuid[]) returns uuid[]
language plpgsql security definer set search_path = '' as $$
declare
  business constant text := (select business_column from korvel.synced_tables where table_name = p_table);
  known uuid[];
begin
  if business is null then
    raise exception 'Devices write no records to "%".', p_table using errcode = '42501';
  end if;
  execute format(
    'select array_agg(id) from (
       select id from public.%I where %I = $1 and id = any($2) order by id for no key update
     ) held', p_table, business
  ) into known using p_business_id, p_ids;
  return coalesce(known, '{}');
end
$$;

-- Policies pass over what somebody may not change, without a word: a device would take it for done.
create function korvel.require_all(p_reached integer, p_ids uuid[]) returns void
language plpgsql immutable set search_path = '' as $$
begin
  if p_reached < cardinality(p_ids) then
    raise exception 'You may not change these records.' using errcode = '42501';
  end if;
end
$$;

-- A device whose connection broke asks which of its changes have arrived: one that is made again would undo what others
-- have done since. A record's last changes are enough for that, and those of the last weeks.
create table korvel.taken_writes (
  record_id uuid not null,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  written_at text[] not null,
  taken_at timestamptz not null default now(),
  primary key (business_id, record_id)
);
create index on korvel.taken_writes (taken_at);
alter table korvel.taken_writes enable row level security;

create function korvel.note_writes(p_business_id uuid, p_records jsonb) returns void
language sql security definer set search_path = '' as $$
  insert into korvel.taken_writes as known (record_id, business_id, written_at)
  select id, p_business_id, array[written_at] from jsonb_to_recordset(p_records) r(id uuid, written_at text)
  where written_at is not null and p_business_id in (select korvel.workplaces())
  order by id
  on conflict (business_id, record_id) do update set
    written_at = (excluded.written_at || known.written_at)[:10], taken_at = excluded.taken_at;
  delete from korvel.taken_writes where (business_id, record_id) in (
    select business_id, record_id from korvel.taken_writes where taken_at < now() - interval '30 days' limit 100
    for update skip locked
  );
$$;

create function public.korvel_taken_writes(p_business_id uuid, p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_object_agg(record_id, to_jsonb(written_at)), '{}') from korvel.taken_writes
  where record_id = any(p_ids) and business_id = p_business_id
    and business_id in (select korvel.places())
$$;

-- A record is {"id": …, "changes": {column: value, …}} or {"id": …, "removed": true}. Its `base` holds what the sender knew
-- of each changed column that is a list or an object: what others have changed inside of it since, stays.
-- `written_at` names the change: the sender may ask later whether it has arrived.
-- `p_epochs` says after which reset of each branch the records were made.
create function public.korvel_write_records(
  p_business_id uuid, p_table text, p_records jsonb, p_epochs jsonb default '{}'
) returns void language plpgsql set search_path = '' as $$
declare
  ids constant uuid[] := array(select id from jsonb_to_recordset(p_records) r(id uuid));
  kept constant uuid[] := array(
    select id from jsonb_to_recordset(p_records) r(id uuid, removed boolean) where removed is not true
  );
  given constant text := format(
    'jsonb_to_recordset($1) r(id uuid, changes jsonb, base jsonb) cross join jsonb_populate_record(null::public.%I, r.changes) new',
    p_table
  );
  business text;
  known uuid[];
  removed uuid[];
  changed uuid[];
  added uuid[];
  unknown_column text;
  is_same text;
  assignments text;
  columns text;
  new_values text;
  reached integer;
begin
  if (select count(distinct id) <> count(*) from unnest(ids) id) then
    raise exception 'A record needs an id, and stands in an upload once.' using errcode = '22023';
  end if;
  perform korvel.require_epoch(p_business_id, branch.key::uuid, branch.value::bigint)
  from jsonb_each_text(p_epochs) branch order by branch.key;
  known := korvel.hold_records(p_business_id, p_table, ids);
  select business_column into business from korvel.synced_tables where table_name = p_table;

  with named as (
    select distinct name from jsonb_to_recordset(p_records) r(changes jsonb), jsonb_object_keys(changes) name
    where name not in ('id', business)
  ), described as (
    select name, a.attname is null as is_unknown, coalesce(pg_get_expr(d.adbin, d.adrelid), 'null') as otherwise,
      format(case name when 'updated_at' then 'least(new.%I, now())' else 'new.%I' end, name) as value,
      a.atttypid = 'jsonb'::regtype as is_mergeable
    from named
    left join pg_attribute a on a.attrelid = format('public.%I', p_table)::regclass and a.attname = name
      and a.attnum > 0 and not a.attisdropped and a.attgenerated = ''
    left join pg_attrdef d on d.adrelid = a.attrelid and d.adnum = a.attnum
  )
  select
    min(name) filter (where is_unknown),
    string_agg(format(' and (t.%1$I is not distinct from new.%1$I or not r.changes ? %1$L)', name), '')
      filter (where name <> 'updated_at'),
    string_agg(format(
      case when is_mergeable
        then '%1$I = case when r.base ? %1$L then korvel.merge_field(r.base -> %1$L, r.changes -> %1$L, t.%1$I)
          when r.changes ? %1$L then %2$s else t.%1$I end'
        else '%1$I = case when r.changes ? %1$L then %2$s else t.%1$I end'
      end, name, value
    ), ', '),
    string_agg(format(', %I', name), ''),
    string_agg(format(', case when r.changes ? %L then %s else %s end', name, value, otherwise), '')
  into unknown_column, is_same, assignments, columns, new_values
  from described;
  if unknown_column is not null then
    raise exception 'Devices write no column "%" of "%".', unknown_column, p_table using errcode = '42703';
  end if;

  removed := array(select unnest(known) except select unnest(kept));
  if removed <> '{}' then
    execute format('delete from public.%I where id = any($1) and %I = $2', p_table, business)
      using removed, p_business_id;
    get diagnostics reached = row_count;
    perform korvel.require_all(reached, removed);
  end if;

  known := array(select unnest(known) intersect select unnest(kept));
  if known <> '{}' then
    -- What already is as it was sent is left alone: an upload that is repeated tells nobody of a change, and needs no
    -- right to one.
    execute format(
      'select count(*), array_agg(t.id) filter (where not (true%s)) from %s join public.%I t on t.id = r.id
       where t.id = any($2) and t.%I = $3', is_same, given, p_table, business
    ) into reached, changed using p_records, known, p_business_id;
    perform korvel.require_all(reached, known);
    if changed <> '{}' then
      execute format(
        'update public.%I t set %s from %s where t.id = r.id and t.id = any($2) and t.%I = $3', p_table, assignments, given,
        business
      ) using p_records, changed, p_business_id;
      get diagnostics reached = row_count;
      perform korvel.require_all(reached, changed);
    end if;
  end if;

  added := array(select unnest(kept) except select unnest(known));
  if added <> '{}' then
    execute format(
      'insert into public.%I (id%s%s) select r.id%s%s from %s where r.id = any($2) order by r.id
       on conflict (id%s) do nothing',
      p_table, case when business <> 'id' then format(', %I', business) end, columns,
      case when business <> 'id' then ', $3' end, new_values, given,
      case when business <> 'id' then format(', %I', business) end
    ) using p_records, added, p_business_id;
    get diagnostics reached = row_count;
    -- The same upload was still under way when it was sent again: now its records are there.
    if reached < cardinality(added) then
      perform public.korvel_write_records(p_business_id, p_table, p_records);
    end if;
  end if;
  perform korvel.note_writes(p_business_id, p_records);
end
$$;

-- What the records of all domains have in common.

create function korvel.uuid_or_null(p_text text) returns uuid language sql immutable set search_path = '' as $$
  select case when p_text ~* '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then p_text::uuid end
$$;

create function korvel.sum_of(p_list jsonb, p_field text) returns numeric
language sql immutable set search_path = '' as $$
  select coalesce(sum(round((entry ->> p_field)::numeric, 2)), 0) from jsonb_array_elements(coalesce(p_list, '[]')) entry
$$;

-- Every till of the branch reads a list like this: where somebody wrote something else past the app, none of them could.
create function korvel.is_list_of_records(p_list jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select case jsonb_typeof(p_list)
    when 'array' then not exists (select from jsonb_array_elements(p_list) item where jsonb_typeof(item) <> 'object')
    else p_list is null
  end
$$;

-- What two devices have entered for the same thing, each on its own, is there once: the first one holds.
create function korvel.keep_first() returns trigger language plpgsql set search_path = '' as $$
begin
  return old;
end
$$;

grant execute on function
  korvel.read_records, korvel.closed_datasets, korvel.page_of_changes, korvel.has_changes_after,
  public.business_module_sync_token, public.business_module_pull_changes, korvel.changes_before,
  public.business_module_bootstrap_snapshot,
  public.business_module_sync_rollout_flags, public.business_module_record_sync_telemetry,
  public.korvel_get_branch_reset_epoch, korvel.require_epoch, korvel.is_list_of_items, korvel.items_of,
  korvel.merge_items, korvel.merge_field, korvel.merge_fields, korvel.hold_records, korvel.require_all,
  korvel.note_writes, public.korvel_taken_writes, public.korvel_write_records, korvel.uuid_or_null
to authenticated;
