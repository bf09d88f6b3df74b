-- Whoever runs the payroll says that hours are right. That is one more entry of the day: it reaches every device, and what is
-- clocked, corrected or sent afterwards has to be approved anew.
alter table public.korvel_attendance_entries drop constraint korvel_attendance_entries_action_check;
alter table public.korvel_attendance_entries add constraint korvel_attendance_entries_action_check check (
  action in ('checked_in', 'checked_out', 'break_started', 'break_ended', 'edited', 'approved', 'approval_removed')
);

update korvel.kinds set rights = rights ||
  '{"add": ["attendance.view", "attendance.manage", "attendance.edit", "payroll.approve", "payroll.manage"]}'
where table_name = 'korvel_attendance_entries';
drop policy add on public.korvel_attendance_entries;
create policy add on public.korvel_attendance_entries for insert to authenticated with check (
  coalesce(branch_id, business_id) in (
    select korvel.may('attendance.view', 'attendance.manage', 'attendance.edit', 'payroll.approve', 'payroll.manage')
  )
);
drop policy "right to clock" on public.korvel_attendance_entries;
create policy "right to clock" on public.korvel_attendance_entries as restrictive for insert to authenticated with check (
  case
    when action = 'edited' then branch_id in (select korvel.may('attendance.edit'))
      and (business_id in (select korvel.owned_businesses()) or not korvel.is_own_employee(business_id, employee_id))
    -- How much there was to look at, and nothing else.
    when action in ('approved', 'approval_removed') then coalesce(changes - 'seen', '{}') = '{}'
      and branch_id in (select korvel.may('payroll.approve', 'payroll.manage'))
      and (business_id in (select korvel.owned_businesses()) or not korvel.is_own_employee(business_id, employee_id))
    else changes is null and branch_id in (select korvel.may('attendance.view', 'attendance.manage', 'attendance.edit'))
  end
);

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
  if new.action in ('edited', 'approved', 'approval_removed') then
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

  if new.branch_id in (select korvel.may('attendance.edit')) and (
    new.business_id in (select korvel.owned_businesses()) or not korvel.is_own_employee(new.business_id, employee.id)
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

create or replace function korvel.keep_attendance_sheet() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  day record;
  started timestamptz;
  ended timestamptz;
  is_approved boolean;
begin
  perform pg_advisory_xact_lock(hashtextextended(new.branch_id || ' ' || new.employee_id || ' ' || new.date, 0));
  if new.action in ('approved', 'approval_removed') then
    is_approved := new.action = 'approved' and (new.changes ->> 'seen')::numeric = (
      select count(*) from korvel.entries_of_day(new.branch_id, new.employee_id, new.date)
      where action not in ('approved', 'approval_removed')
    );
    update public.korvel_attendance_records set
      approved_for_payroll = coalesce(is_approved, false), approved_at = case when is_approved then new.at end,
      approval_version = approval_version + 1, updated_at = now()
    where business_id = new.business_id and branch_id = new.branch_id and employee_id = new.employee_id
      and attendance_date = new.date;
    return null;
  end if;
  if not exists (select from korvel.entries_of_day(new.branch_id, new.employee_id, new.date)) then
    delete from public.korvel_attendance_records
    where business_id = new.business_id and branch_id = new.branch_id and employee_id = new.employee_id
      and attendance_date = new.date;
    return null;
  end if;
  select * into day from korvel.attendance_day(new.branch_id, new.employee_id, new.date);
  started := (new.date + day.time_in::time) at time zone 'Asia/Manila';
  ended := (new.date + day.time_out::time) at time zone 'Asia/Manila';
  if ended < started then
    ended := ended + interval '1 day';
  end if;
  if korvel.is_after_midnight(day.time_in, new.shift_start, new.shift_end) then
    started := started + interval '1 day';
    ended := ended + interval '1 day';
  end if;
  insert into public.korvel_attendance_records as sheet (
    business_id, branch_id, employee_id, attendance_date, local_id, status, time_in, time_out, breaks, notes, source,
    latitude, longitude, accuracy_meters, location_verification, device_time, server_time, approval_version
  ) values (
    new.business_id, new.branch_id, new.employee_id, new.date, new.employee_id || ':' || new.date, day.status, started,
    ended, day.breaks, day.notes, new.attendance_type, new.latitude, new.longitude, new.accuracy_meters,
    coalesce(new.location_verification, 'unverified'), new.device_time, now(), 1
  )
  on conflict (business_id, branch_id, employee_id, attendance_date) do update set
    status = excluded.status, time_in = excluded.time_in, time_out = excluded.time_out, breaks = excluded.breaks,
    notes = excluded.notes, source = excluded.source, device_time = excluded.device_time, server_time = now(),
    location_verification = case when sheet.location_verification in ('review_required', 'unavailable')
      then sheet.location_verification else excluded.location_verification end,
    approval_version = sheet.approval_version + 1, approved_for_payroll = false, approved_at = null,
    pay_period_reference = null, updated_at = now();
  return null;
end
$$;
