-- A dataset's next number is locked until the transaction that took it is committed. Taken with each statement, two
-- transactions that changed the same records in another order waited for each other, and one of them was broken off. So
-- a change gets its number last, when its transaction has every other lock that it needs.

alter table korvel.changes alter column version drop not null;
create index changes_without_version on korvel.changes (business_id) where version is null;

-- One row for a running transaction that has changed a synced table: its commit is what the numbering waits for.
create table korvel.changing_transactions (id xid8 primary key);
alter table korvel.changing_transactions enable row level security;

create or replace function korvel.record_changes() returns trigger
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
    insert into korvel.changes as c (
      business_id, dataset, table_name, entity_id, branch_id, operation, local_id, parent_id, changed_at
    )
    select
      t.business_id, dataset, %L, t.entity_id, t.branch_id, t.operation, t.local_id, t.parent_id, clock_timestamp()
    from (%s) t cross join unnest(t.datasets) dataset
    -- The records of a business that is being deleted go with it, and nobody has to hear of them.
    where exists (select from public.korvel_businesses business where business.id = t.business_id)
    on conflict (dataset, table_name, entity_id, branch_id) do update set
      business_id = excluded.business_id, version = null, operation = excluded.operation,
      local_id = excluded.local_id, parent_id = excluded.parent_id, changed_at = excluded.changed_at
  $query$, tg_table_name, changed);
  insert into korvel.changing_transactions values (pg_current_xact_id()) on conflict do nothing;
  return null;
end
$$;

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
