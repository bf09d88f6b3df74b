-- Hours that somebody removed stay removed: whatever was recorded of the day before that counts no longer, also when a till that
-- was offline sends it later.
create function korvel.entries_of_day(p_branch uuid, p_employee uuid, p_date date)
returns setof public.korvel_attendance_entries language sql stable security definer set search_path = '' as $$
  select entry.* from public.korvel_attendance_entries entry
  where entry.branch_id = p_branch and entry.employee_id = p_employee and entry.date = p_date and not exists (
    select from public.korvel_attendance_entries removal
    where removal.branch_id = p_branch and removal.employee_id = p_employee and removal.date = p_date
      and removal.changes ->> 'isRemoved' = 'true' and (removal.at, removal.id) >= (entry.at, entry.id)
  )
$$;

create or replace function korvel.attendance_day(
  p_branch uuid, p_employee uuid, p_date date,
  out status text, out time_in text, out time_out text, out breaks jsonb, out notes text
) language plpgsql stable security definer set search_path = '' as $$
declare
  edit record;
  entry record;
  clocked timestamptz;
  said text;
  shift record;
  open_break jsonb;
  came integer;
begin
  breaks := '[]';
  select e.at, e.changes ->> 'timeIn' as value into edit from korvel.entries_of_day(p_branch, p_employee, p_date) e
  where e.changes ? 'timeIn'
  order by e.at desc, id desc limit 1;
  time_in := edit.value;
  if time_in is null then
    select min(e.at) into clocked from korvel.entries_of_day(p_branch, p_employee, p_date) e
    where action = 'checked_in' and (edit.at is null or e.at > edit.at);
    time_in := korvel.clock_time(clocked);
  end if;

  select e.at, e.changes ->> 'timeOut' as value into edit from korvel.entries_of_day(p_branch, p_employee, p_date) e
  where e.changes ? 'timeOut'
  order by e.at desc, id desc limit 1;
  select max(e.at) into clocked from korvel.entries_of_day(p_branch, p_employee, p_date) e
  where action = 'checked_out' and (edit.at is null or e.at > edit.at);
  time_out := coalesce(korvel.clock_time(clocked), edit.value);

  select e.at, e.changes ->> 'status' as value into edit from korvel.entries_of_day(p_branch, p_employee, p_date) e
  where e.changes ? 'status'
  order by e.at desc, id desc limit 1;
  said := edit.value;
  select max(e.at) into clocked from korvel.entries_of_day(p_branch, p_employee, p_date) e
  where action in ('checked_in', 'checked_out') and (edit.at is null or e.at > edit.at);
  if said is not null and clocked is null then
    status := said;
  elsif time_in is null then
    status := 'absent';
  elsif said = 'overtime' then
    status := said;
  else
    select shift_start, shift_end, korvel.minutes_of(shift_start) as start, korvel.minutes_of(shift_end) as finish into shift
    from korvel.entries_of_day(p_branch, p_employee, p_date) e
    where coalesce(shift_start, shift_end) is not null
    order by e.at desc, id desc limit 1;
    came := korvel.minutes_of(time_in)
      + case when korvel.is_after_midnight(time_in, shift.shift_start, shift.shift_end) then 1440 else 0 end;
    status := case
      when came > shift.start + 5 then 'late'
      when came + (korvel.minutes_of(time_out) - korvel.minutes_of(time_in) + 1440) % 1440
        < shift.finish + case when shift.finish <= shift.start then 1440 else 0 end - 5 then 'half_day'
      when said = 'late' then 'late'
      else 'present'
    end;
  end if;

  for entry in
    select * from korvel.entries_of_day(p_branch, p_employee, p_date) e order by e.at, id
  loop
    if entry.action = 'break_started' and open_break is null then
      open_break := jsonb_build_object('id', entry.id, 'startTime', korvel.clock_time(entry.at));
    elsif entry.action = 'break_ended' and open_break is not null then
      breaks := breaks || (open_break || jsonb_build_object('endTime', korvel.clock_time(entry.at)));
      open_break := null;
    end if;
    notes := coalesce(nullif(entry.notes, ''), notes);
  end loop;
  if open_break is not null then
    breaks := breaks || open_break;
  end if;
end
$$;

create or replace function korvel.keep_attendance_sheet() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  day record;
  started timestamptz;
  ended timestamptz;
begin
  perform pg_advisory_xact_lock(hashtextextended(new.branch_id || ' ' || new.employee_id || ' ' || new.date, 0));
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
