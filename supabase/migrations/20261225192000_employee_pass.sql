-- An employee's own page. Whoever has its link sees what stands on their ID card; with their PIN, they see their hours and
-- ask for leave.

create table korvel.employee_portals (
  employee_id uuid primary key references public.korvel_employees on delete cascade,
  salt text not null,
  pin_hash bytea not null,
  wrong_tries integer not null default 0,
  locked_until timestamptz
);
alter table korvel.employee_portals enable row level security;

create function korvel.portal_hash(p_pin text, p_salt text) returns bytea
language plpgsql immutable set search_path = '' as $$
declare
  hashed bytea := convert_to(p_salt || p_pin, 'utf8');
begin
  for turn in 1..2000 loop
    hashed := sha256(hashed || convert_to(p_salt, 'utf8'));
  end loop;
  return hashed;
end
$$;

create function public.korvel_set_employee_portal_pin(p_employee_id uuid, p_pin text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  new_salt constant text := gen_random_uuid()::text;
begin
  update public.korvel_employees set portal_pin_configured = true, updated_at = now()
  where id = p_employee_id and branch_id in (
    select korvel.branches_with_right('{payroll.edit,payroll.manage}', '{owner,super_admin,branch_sales_manager}')
  );
  if not found then
    raise exception 'You may not change this employee.' using errcode = '42501';
  elsif p_pin !~ '^\d{4,6}$' then
    raise exception 'Enter a PIN of 4 to 6 digits.' using errcode = '22023';
  end if;
  insert into korvel.employee_portals (employee_id, salt, pin_hash)
  values (p_employee_id, new_salt, korvel.portal_hash(p_pin, new_salt))
  on conflict (employee_id) do update set
    salt = excluded.salt, pin_hash = excluded.pin_hash, wrong_tries = 0, locked_until = null;
end
$$;
grant execute on function public.korvel_set_employee_portal_pin to authenticated;

create function korvel.employee_of_pass(p_token text) returns setof public.korvel_employees
language sql stable security definer set search_path = '' as $$
  select * from public.korvel_employees
  where digital_id_token = lower(btrim(p_token)) and btrim(p_token) <> '' and deleted_at is null
    and status in ('active', 'on_leave')
  limit 1
$$;

create function public.korvel_public_employee_pass_lookup(p_public_token text) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'business_name', business.business_name, 'business_vertical', business.business_vertical,
    'branch_name', branch.branch_name, 'employee_name', employee.full_name, 'employee_number', employee.employee_number,
    'position_label', employee.position_title, 'employee_status', employee.status,
    'pin_configured', coalesce(employee.portal_pin_configured, false), 'updated_at', employee.updated_at
  )
  from korvel.employee_of_pass(p_public_token) employee
  join public.korvel_businesses business on business.id = employee.business_id
  join public.korvel_branches branch on branch.id = employee.branch_id
$$;

-- Null for the right PIN, else the code of what is wrong. After five wrong ones, nobody tries for a quarter of an hour.
create function korvel.portal_refusal(p_employee_id uuid, p_pin text) returns text
language plpgsql security definer set search_path = '' as $$
declare
  portal korvel.employee_portals;
begin
  select * into portal from korvel.employee_portals where employee_id = p_employee_id for update;
  if portal.employee_id is null then
    return 'employee_pass_unavailable';
  elsif portal.locked_until > now() then
    return 'employee_pin_temporarily_locked';
  elsif korvel.portal_hash(btrim(coalesce(p_pin, '')), portal.salt) = portal.pin_hash then
    update korvel.employee_portals set wrong_tries = 0, locked_until = null where employee_id = p_employee_id;
    return null;
  end if;
  update korvel.employee_portals set
    wrong_tries = case when wrong_tries >= 4 then 0 else wrong_tries + 1 end,
    locked_until = case when wrong_tries >= 4 then now() + interval '15 minutes' end
  where employee_id = p_employee_id;
  return 'employee_pin_invalid';
end
$$;

create function public.korvel_employee_portal_unlock(p_public_token text, p_pin text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  employee public.korvel_employees;
  papers jsonb;
  refusal text;
begin
  select * into employee from korvel.employee_of_pass(p_public_token);
  if employee.id is null then
    return jsonb_build_object('code', 'employee_pass_unavailable');
  end if;
  refusal := korvel.portal_refusal(employee.id, p_pin);
  if refusal is not null then
    return jsonb_build_object('code', refusal);
  end if;
  select record into papers from public.korvel_personnel_files where id = employee.id;
  return jsonb_build_object(
    'identity', jsonb_strip_nulls(jsonb_build_object(
      'full_name', employee.full_name, 'phone', employee.phone, 'email', employee.email,
      'address', papers ->> 'address', 'birthday', papers ->> 'birthday',
      'emergency_contact_name', papers ->> 'emergencyContactName',
      'emergency_contact_phone', papers ->> 'emergencyContactPhone'
    )),
    'attendance', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'date', attendance_date, 'status', status, 'time_in', korvel.clock_time(time_in),
        'time_out', korvel.clock_time(time_out)
      ) order by attendance_date desc), '[]')
      from public.korvel_attendance_records
      where employee_id = employee.id and attendance_date > current_date - 31
    ),
    -- Stand-in: payslips and loans are shown here once the payroll writes them.
    'payslips', '[]'::jsonb,
    'loan_balance', 0,
    'leave_types', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'name', name, 'paid', paid, 'allowance_days', allowance_days
      ) order by name), '[]')
      from public.korvel_hr_leave_types
      where business_id = employee.business_id and active and (branch_id is null or branch_id = employee.branch_id)
    ),
    'leave_requests', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', request.id, 'leave_type_name', type.name, 'from_date', starts_at, 'to_date', ends_at,
        'days', requested_days, 'reason', reason, 'status', request.status, 'created_at', request.created_at
      ) order by request.created_at desc), '[]')
      from public.korvel_hr_leave_requests request
      left join public.korvel_hr_leave_types type on type.id = request.leave_type_id
      where request.employee_id = employee.id
    )
  );
end
$$;

create function public.korvel_employee_portal_request_leave(
  p_public_token text, p_pin text, p_leave_type_id uuid, p_starts_at date, p_ends_at date, p_reason text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  employee public.korvel_employees;
  refusal text;
begin
  select * into employee from korvel.employee_of_pass(p_public_token);
  refusal := case when employee.id is null then 'employee_pass_unavailable' else korvel.portal_refusal(employee.id, p_pin) end;
  if refusal is not null then
    return jsonb_build_object('code', refusal);
  elsif not exists (
    select from public.korvel_hr_leave_types where id = p_leave_type_id and business_id = employee.business_id and active
  ) then
    return jsonb_build_object('code', 'this_kind_of_leave_is_no_longer_there');
  elsif p_ends_at < p_starts_at or p_ends_at > p_starts_at + 366 then
    return jsonb_build_object('code', 'the_last_day_of_leave_is_before_the_first');
  elsif (
    select count(*) from public.korvel_hr_leave_requests where employee_id = employee.id and status = 'pending'
  ) >= 20 then
    return jsonb_build_object('code', 'too_many_requests_wait_for_an_answer');
  end if;
  insert into public.korvel_hr_leave_requests (
    business_id, branch_id, employee_id, leave_type_id, starts_at, ends_at, requested_days, reason
  ) values (
    employee.business_id, employee.branch_id, employee.id, p_leave_type_id, p_starts_at, p_ends_at,
    p_ends_at - p_starts_at + 1, nullif(left(btrim(coalesce(p_reason, '')), 500), '')
  );
  return jsonb_build_object('requested', true);
end
$$;
grant execute on function public.korvel_public_employee_pass_lookup, public.korvel_employee_portal_unlock,
  public.korvel_employee_portal_request_leave to anon, authenticated;
