-- A hand-over lists its receipts, and 500 of them in one answer are more than a phone takes in on a slow line: a page ends
-- where it gets heavy, too.
create or replace function korvel.page_of_changes(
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
grant execute on function korvel.has_changes_after to authenticated;

create or replace function public.business_module_pull_changes(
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

create or replace function public.business_module_bootstrap_snapshot(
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
    'hasMore', coalesce(korvel.has_changes_after(p_business_id, p_branch_id, p_dataset, max(version), false), false)
  ) from page
$$;
