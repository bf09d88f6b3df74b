-- Of some datasets people see a part: a doctor their own patients, a stylist the visits and no other orders. A device that read past
-- the rest would never give it to whoever is made a cashier: it is told what is seen of them, and starts anew when that changes.
-- Who has no place there, at a paused till for one, is told nothing, and leaves what others work with.
create or replace function korvel.seen_in_part(p_business_id uuid, p_branch_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_object_agg(dataset, concat_ws(' ', patients, case dataset when 'orders' then others end)), '{}')
  from (select distinct dataset from korvel.kinds where patient is not null) datasets
  cross join (
    select
      case when p_branch_id in (select korvel.whole_books(null)) then 'patients' end as patients,
      concat_ws(
        ' ',
        case when p_branch_id in (select korvel.places_of_visits('read')) then 'visits' end,
        case when p_branch_id in (select korvel.places_of_other_orders('read')) then 'others' end
      ) as others
  ) seen
  where p_business_id in (select korvel.places())
$$;
grant execute on function korvel.seen_in_part to authenticated;

create or replace function public.business_module_sync_token(p_business_id uuid, p_branch_id uuid, p_module text)
returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'datasets', coalesce(jsonb_agg(head order by head ->> 'dataset'), '[]'),
    'closed', to_jsonb(closed),
    'seen', korvel.seen_in_part(p_business_id, p_branch_id)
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
