-- The face that belongs to a name. The picture is small and its own address ("data:…"), so that every till of the branch
-- shows it without the device that took it, and without a network.
alter table public.korvel_employees
  add column photo_metadata jsonb check (length(photo_metadata::text) <= 60000);

create or replace function public.korvel_public_employee_pass_lookup(p_public_token text) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'business_name', business.business_name, 'business_vertical', business.business_vertical,
    'branch_name', branch.branch_name, 'employee_name', employee.full_name, 'employee_number', employee.employee_number,
    'position_label', employee.position_title, 'employee_status', employee.status,
    'photo_url', nullif(employee.photo_metadata ->> 'path', ''),
    'pin_configured', coalesce(employee.portal_pin_configured, false), 'updated_at', employee.updated_at
  )
  from korvel.employee_of_pass(p_public_token) employee
  join public.korvel_businesses business on business.id = employee.business_id
  join public.korvel_branches branch on branch.id = employee.branch_id
$$;
