-- A till may name somebody whom the cloud does not know: a colleague who was hired there a moment ago, or nobody at all. What comes
-- from there then bore no name. It bears that of the device.
create or replace function korvel.person_at_till() returns jsonb language sql stable security definer set search_path = '' as $$
  select jsonb_strip_nulls(jsonb_build_object(
    'id', coalesce(employee.id, till.id), 'name', coalesce(employee.full_name, till.device_name), 'role', till.role_id
  ))
  from public.korvel_tills till
  left join public.korvel_employees employee on employee.id = till.employee_id and employee.business_id = till.business_id
  where till.auth_user_id = auth.uid()
$$;

create or replace function korvel.sender_in(p_business_id uuid, p_branch_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(
    (
      select jsonb_build_object(
        'id', coalesce(employee.user_account_id, employee.id::text, till.id::text),
        'name', coalesce(employee.full_name, till.device_name)
      )
      from public.korvel_tills till
      left join public.korvel_employees employee on employee.id = till.employee_id and employee.business_id = till.business_id
      where till.auth_user_id = auth.uid()
    ),
    (
      select jsonb_build_object('id', auth.uid(), 'name', coalesce(nullif(btrim(full_name), ''), email))
      from public.korvel_users where auth_user_id = auth.uid() and business_id = p_business_id
      order by branch_id = p_branch_id desc limit 1
    ),
    jsonb_build_object('id', auth.uid())
  )
$$;
