-- Four digits open a till, and whoever calls the cloud by hand needs none of them: a till passes for whom it names. The rights to
-- wages, roles and settings need a sign-in of one's own, whatever a role may do: its people could raise their pay there, or
-- connect another till that outlives this one.
create function korvel.rights_of_caller(p_rights text[]) returns text[] language sql stable set search_path = '' as $$
  select case when coalesce(auth.jwt() -> 'app_metadata' ? 'till', false)
    then array(
      select asked from unnest(p_rights) asked
      where asked not like 'payroll.%' and asked not in ('roles.manage', 'settings.manage', 'store_profile.manage')
    )
    else p_rights
  end
$$;

create or replace function korvel.businesses_with_right(p_rights text[], p_default_roles text[]) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct place.business_id
  from korvel.own_places() place
  left join public.korvel_role_permission_overrides chosen
    on chosen.business_id = place.business_id and chosen.branch_id = place.branch_id
    and chosen.role_id = place.role_id and place.role_id <> 'owner'
  where coalesce(chosen.permissions && korvel.rights_of_caller(p_rights), place.role_id = any(p_default_roles))
    and (place.role_id <> 'owner_monitor' or 'owner_monitor' = any(p_default_roles))
$$;

create or replace function korvel.branches_with_right(p_rights text[], p_default_roles text[]) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct branch.id
  from korvel.own_places() place
  left join public.korvel_role_permission_overrides chosen
    on chosen.business_id = place.business_id and chosen.branch_id = place.branch_id
    and chosen.role_id = place.role_id and place.role_id <> 'owner'
  join public.korvel_branches branch on branch.business_id = place.business_id
    and (branch.id = place.branch_id or place.role_id in ('owner', 'owner_monitor', 'super_admin'))
  where coalesce(chosen.permissions && korvel.rights_of_caller(p_rights), place.role_id = any(p_default_roles))
    and (place.role_id <> 'owner_monitor' or 'owner_monitor' = any(p_default_roles))
$$;

-- Nor do they correct their own hours. A file may have no account yet, and only an e-mail.
create or replace function korvel.is_own_employee(p_employee uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.korvel_employees where id = p_employee and (
      user_account_id = (select auth.uid())::text
      or lower(btrim(email)) = nullif(lower((select auth.email())), '')
    )
  ) or exists (
    select from public.korvel_tills where auth_user_id = (select auth.uid()) and employee_id = p_employee
  )
$$;
drop policy "right to clock" on public.korvel_attendance_entries;
create policy "right to clock" on public.korvel_attendance_entries as restrictive for insert to authenticated with check (
  case when action = 'edited'
    then branch_id in (
      select korvel.branches_with_right('{attendance.edit}', '{owner,super_admin,branch_sales_manager}')
    ) and (business_id in (select korvel.owned_businesses()) or not korvel.is_own_employee(employee_id))
    else changes is null and branch_id in (
      select korvel.branches_with_right(
        '{attendance.view,attendance.manage}',
        '{owner,super_admin,branch_sales_manager,cashier,customer_service,vertical_operator,schedule_supervisor}'
      )
    )
  end
);

-- An owner is on nobody's file. What they clocked without a network may go up under the next login, and was refused there.
create or replace function korvel.sign_attendance() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  employee public.korvel_employees;
  -- A shift that began in the evening ends the next day.
  days date[];
begin
  if auth.uid() is null then
    return new;
  end if;
  new.sent_by := auth.uid();
  new.received_at := now();
  -- Tills are shared: who was at the clock is what the till says, and beside it stands whose account said so.
  new.sent_by_name := (
    select coalesce(nullif(btrim(member.full_name), ''), member.email) from public.korvel_users member
    where member.auth_user_id = auth.uid() and member.business_id = new.business_id
    order by member.branch_id = new.branch_id desc limit 1
  );
  -- Nobody has worked tomorrow.
  new.at := least(new.at, now() + interval '1 minute');
  new.arrived_late := false;
  if new.action = 'edited' then
    return new;
  end if;

  select * into employee from public.korvel_employees where id = new.employee_id and business_id = new.business_id;
  if employee.id is null and new.employee_id <> auth.uid() and not exists (
    select from public.korvel_users where auth_user_id = new.employee_id and business_id = new.business_id
  ) then
    raise exception 'Hours are kept for people who work here.' using errcode = '42501';
  end if;
  new.employee_name := coalesce(employee.full_name, new.employee_name);
  days := array[(new.at at time zone 'Asia/Manila')::date, ((new.at - interval '16 hours') at time zone 'Asia/Manila')::date];
  if new.date <> all(days) then
    new.date := days[1];
  end if;

  if new.branch_id in (
    select korvel.branches_with_right('{attendance.edit}', '{owner,super_admin,branch_sales_manager}')
  ) and (
    new.business_id in (select korvel.owned_businesses()) or not korvel.is_own_employee(employee.id)
  ) then
    -- Whoever may correct these hours has no use for a wrong time; their till's clock may be wrong all the same.
    new.arrived_late := new.at < now() - interval '5 minutes'
      and coalesce(current_setting('korvel.clock_of_sender', true), '') = 'wrong';
  elsif new.at < now() - interval '5 minutes' then
    new.arrived_late := true;
  elsif employee.id is not null then
    new.shift_start := employee.shift_start;
    new.shift_end := employee.shift_end;
  end if;
  return new;
end
$$;
