-- Wages and papers are a dataset of their own, and a device is told when its user may not read them. It read past them
-- otherwise: whoever might see them later, or signed in there next, never got them; and whose right was taken kept them.

update korvel.synced_tables set datasets = '{wages}', dataset_rule = '''{wages}''::text[]'
where table_name in ('korvel_personnel_files', 'korvel_hr_records', 'korvel_hr_leave_requests');
delete from korvel.changes where dataset = 'employees'
  and table_name in ('korvel_personnel_files', 'korvel_hr_records', 'korvel_hr_leave_requests');
update public.korvel_personnel_files set id = id;
update public.korvel_hr_records set id = id;
update public.korvel_hr_leave_requests set id = id;

create or replace function public.business_module_sync_token(p_business_id uuid, p_branch_id uuid, p_module text)
returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'datasets', coalesce(jsonb_agg(head order by head ->> 'dataset'), '[]'),
    'closed', case when p_business_id in (select korvel.payroll_businesses()) then '[]'::jsonb else '["wages"]' end
  )
  from (
    select jsonb_build_object('dataset', dataset, 'version', max(version), 'retainedFrom', 0) as head
    from public.business_module_sync_heads
    where business_id = p_business_id and module_key in ('shared', p_module)
      and scope_key in ('business:' || p_business_id, 'branch:' || p_branch_id)
      and (dataset <> 'wages' or p_business_id in (select korvel.payroll_businesses()))
    group by dataset
  ) heads
$$;
