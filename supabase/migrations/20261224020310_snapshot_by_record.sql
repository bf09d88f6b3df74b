-- A new device takes in all records of the editions page by page. Counted from the start, each page would read all those
-- before it once more: it begins behind the last record instead, of which `p_after` holds the id and the type.
drop function public.business_module_vertical_projection_snapshot(uuid, uuid, integer, integer);
create function public.business_module_vertical_projection_snapshot(
  p_business_id uuid, p_branch_id uuid, p_after text[] default '{"",""}', p_limit integer default 500
) returns jsonb language sql stable set search_path = '' as $$
  with page as (
    select distinct on (entity_local_id, entity_type) *
    from public.korvel_vertical_sync_mutations
    where business_id = p_business_id and (branch_local_id is null or branch_local_id = p_branch_id::text)
      and (entity_local_id, entity_type) > (p_after[1], p_after[2])
    -- As devices choose, and as the index lies.
    order by entity_local_id, entity_type, korvel.revision_of(payload) desc nulls last, client_updated_at desc, id desc
    limit least(greatest(p_limit, 1), 1000) + 1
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
grant execute on function public.business_module_vertical_projection_snapshot to authenticated;
