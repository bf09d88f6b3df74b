-- Who works in a business. Every till knows its people; what they earn, and where they live, is for those who may see wages.

create table public.korvel_employees (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  full_name text not null check (btrim(full_name) <> ''),
  employee_number text,
  role_id text not null default 'cashier',
  position_title text,
  department text,
  status text not null default 'active' check (
    status in ('active', 'on_leave', 'pending', 'suspended', 'inactive', 'resigned', 'terminated')
  ),
  phone text,
  email text,
  app_access_enabled boolean,
  app_role_id text,
  user_account_id text,
  invitation_id text,
  assigned_branch_ids jsonb,
  device_login_enabled boolean,
  pin_login_enabled boolean,
  attendance_enabled boolean,
  payroll_enabled boolean,
  employment_type text,
  hired_at date,
  shift_start text,
  shift_end text,
  working_weekdays jsonb,
  digital_id_token text,
  digital_id_issued_at timestamptz,
  portal_pin_configured boolean,
  archived_at timestamptz,
  archived_by text,
  deleted_at timestamptz,
  created_at timestamptz not null default now(),
  created_by text,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_employees (business_id, branch_id);
create index on public.korvel_employees (digital_id_token);

create table public.korvel_personnel_files (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  record jsonb not null,
  updated_at timestamptz not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_quick_pins (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  pin_hash text,
  updated_at timestamptz not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_hr_leave_types (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid,
  name text not null,
  paid boolean not null default false,
  allowance_days numeric not null default 0 check (allowance_days >= 0),
  active boolean not null default true,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_hr_leave_requests (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid,
  employee_id uuid not null,
  leave_type_id uuid not null,
  starts_at date not null,
  ends_at date not null,
  requested_days numeric not null,
  reason text,
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected', 'cancelled')),
  reviewed_by text,
  reviewed_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_hr_records (
  id uuid primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid,
  record jsonb not null,
  updated_at timestamptz not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

select korvel.share_with_members(name, '{insert,update}', 'employees') from unnest(array[
  'korvel_employees', 'korvel_personnel_files', 'korvel_quick_pins', 'korvel_hr_leave_types',
  'korvel_hr_leave_requests', 'korvel_hr_records'
]) name;

-- Whoever helps out in a second branch is known there too.
alter policy "members read" on public.korvel_employees using (
  business_id in (select korvel.readable_businesses()) and (
    branch_id in (select korvel.visible_branches('employees'))
    or assigned_branch_ids ?| array(select own::text from korvel.own_branches() own)
  )
);

select korvel.write_in_business_with_right(
  name, '{insert,update}', '{payroll.create,payroll.edit,payroll.manage}'
) from unnest(array[
  'korvel_employees', 'korvel_personnel_files', 'korvel_hr_leave_types', 'korvel_hr_leave_requests', 'korvel_hr_records'
]) name;

-- Wages are for those who may see them.
create policy "payroll" on public.korvel_personnel_files as restrictive for select to authenticated
  using (business_id in (select korvel.payroll_businesses()));
create policy "payroll" on public.korvel_hr_records as restrictive for select to authenticated
  using (business_id in (select korvel.payroll_businesses()));
create policy "payroll" on public.korvel_hr_leave_requests as restrictive for select to authenticated
  using (business_id in (select korvel.payroll_businesses()));

create function korvel.is_staff(p_role text) returns boolean language sql immutable set search_path = '' as $$
  select p_role in ('cashier', 'customer_service', 'vertical_operator', 'schedule_supervisor')
$$;

-- A few digits are found in seconds by whoever holds their hash. So tills know the PINs of staff, and those of whoever
-- leads are for the owner's own devices.
create function korvel.has_staff_pin(p_employee uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce(
    (select korvel.is_staff(role_id) and korvel.is_staff(coalesce(app_role_id, role_id))
     from public.korvel_employees where id = p_employee), false
  )
$$;
grant execute on function korvel.is_staff, korvel.has_staff_pin to authenticated;
create policy "PINs of staff" on public.korvel_quick_pins as restrictive for select to authenticated
  using (business_id in (select korvel.owned_businesses()) or korvel.has_staff_pin(id));
create policy "PINs of staff are set" on public.korvel_quick_pins as restrictive for insert to authenticated
  with check (business_id in (select korvel.owned_businesses()) or korvel.has_staff_pin(id));
create policy "PINs of staff are changed" on public.korvel_quick_pins as restrictive for update to authenticated
  using (business_id in (select korvel.owned_businesses()) or korvel.has_staff_pin(id));
select korvel.write_with_right('korvel_quick_pins', '{insert,update}', '{payroll.create,payroll.edit,payroll.manage}');

-- Only the owner lets somebody lead. Whoever hires staff could otherwise make themselves the owner of the next till.
create function korvel.guard_granted_role() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is null or pg_trigger_depth() > 1 or new.business_id in (select korvel.owned_businesses())
    or tg_op = 'UPDATE' and (
      new.role_id, new.app_role_id, new.app_access_enabled, new.user_account_id, new.device_login_enabled, new.pin_login_enabled
    ) is not distinct from (
      old.role_id, old.app_role_id, old.app_access_enabled, old.user_account_id, old.device_login_enabled, old.pin_login_enabled
    )
  then
    return new;
  end if;
  if not korvel.is_staff(new.role_id) or not korvel.is_staff(coalesce(new.app_role_id, new.role_id))
    or tg_op = 'UPDATE' and not korvel.is_staff(coalesce(old.app_role_id, old.role_id))
  then
    raise exception 'Only the business owner gives this role.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger guard_granted_role before insert or update on public.korvel_employees
  for each row execute function korvel.guard_granted_role();

-- Whoever was invited works here, and is listed once: under the record that was there, or a new one.
create function korvel.employ_member() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.status <> 'active' or new.role_id in ('owner', 'owner_monitor', 'super_admin') then
    return new;
  end if;
  update public.korvel_employees employee set
    user_account_id = new.auth_user_id::text, role_id = new.role_id, app_role_id = new.role_id, app_access_enabled = true,
    status = case employee.status when 'on_leave' then 'on_leave' else 'active' end, updated_at = now()
  where employee.business_id = new.business_id and employee.deleted_at is null and (
    employee.user_account_id = new.auth_user_id::text or lower(employee.email) = lower(new.email)
  );
  if not found then
    insert into public.korvel_employees (
      id, business_id, branch_id, full_name, role_id, app_role_id, app_access_enabled, user_account_id, email,
      assigned_branch_ids, attendance_enabled, payroll_enabled, hired_at, employee_number
    ) values (
      gen_random_uuid(), new.business_id, new.branch_id,
      coalesce(nullif(btrim(new.full_name), ''), split_part(new.email, '@', 1), 'Employee'), new.role_id, new.role_id, true,
      new.auth_user_id::text, new.email, jsonb_build_array(new.branch_id), true, false,
      (now() at time zone 'Asia/Manila')::date, 'E-' || upper(substr(replace(gen_random_uuid()::text, '-', ''), 1, 6))
    );
  end if;
  return new;
end
$$;

-- Whoever is let go, or has no access to the app any more, loses their place in the cloud with it. Only the owner gives one.
create function korvel.follow_employment() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_owner constant boolean := new.business_id in (select korvel.owned_businesses());
  has_place constant boolean := new.deleted_at is null and new.app_access_enabled is true
    and new.status in ('active', 'on_leave');
begin
  if auth.uid() is null or pg_trigger_depth() > 1 or has_place and not is_owner then
    return null;
  end if;
  update public.korvel_users member set
    status = case when has_place then 'active' else 'inactive' end,
    role_id = case
      when has_place and (korvel.is_staff(new.app_role_id) or new.app_role_id = 'branch_sales_manager') then new.app_role_id
      else role_id
    end,
    updated_at = now()
  where business_id = new.business_id and auth_user_id::text = new.user_account_id
    and (korvel.is_staff(role_id) or role_id = 'branch_sales_manager' and is_owner)
    and (
      member.status is distinct from case when has_place then 'active' else 'inactive' end
      or has_place and role_id is distinct from new.app_role_id
    );
  return null;
end
$$;
create trigger follow_employment after update of status, app_access_enabled, app_role_id, deleted_at
  on public.korvel_employees for each row when (
    (old.status, old.app_access_enabled, old.app_role_id, old.deleted_at)
      is distinct from (new.status, new.app_access_enabled, new.app_role_id, new.deleted_at)
  ) execute function korvel.follow_employment();

select korvel.sync_table('korvel_employees', '{employees}', null);
select korvel.sync_table(name, '{employees}') from unnest(array[
  'korvel_personnel_files', 'korvel_quick_pins', 'korvel_hr_leave_types', 'korvel_hr_leave_requests', 'korvel_hr_records'
]) name;

create trigger employ_member after insert or update of role_id, status on public.korvel_users
  for each row execute function korvel.employ_member();
update public.korvel_users set status = status where status = 'active';
