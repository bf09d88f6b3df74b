-- Hours for pay. What happened is added and never changed; each day is worked out from it, here as on every device, so that
-- tills that were apart end with the same, and nobody rewrites their own hours.

create function public.korvel_time() returns timestamptz language sql stable set search_path = '' as 'select clock_timestamp()';
grant execute on function public.korvel_time to authenticated;

create table public.korvel_attendance_entries (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  employee_id uuid not null,
  employee_name text not null,
  date date not null,
  action text not null check (action in ('checked_in', 'checked_out', 'break_started', 'break_ended', 'edited')),
  at timestamptz not null,
  changes jsonb,
  attendance_type text not null,
  shift_start text,
  shift_end text,
  notes text,
  latitude double precision,
  longitude double precision,
  accuracy_meters double precision,
  location_verification text,
  device_time timestamptz,
  is_doubtful boolean,
  actor_id text,
  actor_name text,
  created_at timestamptz not null,
  updated_at timestamptz not null,
  -- Whose account sent it, and when: neither is for the sender to say.
  sent_by uuid,
  received_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_attendance_entries (employee_id, date);
create index on public.korvel_attendance_entries (business_id, branch_id, date);
select korvel.share_with_members('korvel_attendance_entries', '{insert}', 'attendance');

-- Staff clock in and out on any till of their branch. Corrections are for those who may change hours, and never their own:
-- only the owner has nobody above them.
create policy "right to clock" on public.korvel_attendance_entries as restrictive for insert to authenticated with check (
  case when action = 'edited'
    then branch_id in (
      select korvel.branches_with_right('{attendance.edit}', '{owner,super_admin,branch_sales_manager}')
    ) and (
      business_id in (select korvel.owned_businesses()) or not exists (
        select from public.korvel_employees own
        where own.id = employee_id and own.user_account_id = (select auth.uid())::text
      )
    )
    else changes is null and branch_id in (
      select korvel.branches_with_right(
        '{attendance.view,attendance.manage}',
        '{owner,super_admin,branch_sales_manager,cashier,customer_service,vertical_operator,schedule_supervisor}'
      )
    )
  end
);

create function korvel.sign_attendance() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null then
    new.sent_by := auth.uid();
    new.received_at := now();
    -- Nobody has worked tomorrow.
    new.at := least(new.at, now() + interval '1 minute');
  end if;
  return new;
end
$$;
create trigger sign_attendance before insert on public.korvel_attendance_entries
  for each row execute function korvel.sign_attendance();

create function korvel.minutes_of(p_time text) returns integer language sql immutable set search_path = '' as $$
  select case when p_time ~ '^\d{1,2}:\d{2}$'
    then split_part(p_time, ':', 1)::integer * 60 + split_part(p_time, ':', 2)::integer end
$$;

create function korvel.clock_time(p_at timestamptz) returns text language sql immutable set search_path = '' as $$
  select to_char(p_at at time zone 'Asia/Manila', 'HH24:MI')
$$;

-- One employee's day, as `attendanceDayOf` in the app works it out: times are "HH:MM".
create function korvel.attendance_day(
  p_employee uuid, p_date date, out status text, out time_in text, out time_out text, out breaks jsonb, out notes text
) language plpgsql stable security definer set search_path = '' as $$
declare
  edit record;
  entry record;
  clocked timestamptz;
  said text;
  shift record;
  open_break jsonb;
begin
  breaks := '[]';
  select e.at, e.changes ->> 'timeIn' as value into edit from public.korvel_attendance_entries e
  where employee_id = p_employee and date = p_date and e.changes ? 'timeIn' order by e.at desc, id desc limit 1;
  time_in := edit.value;
  if time_in is null then
    select min(e.at) into clocked from public.korvel_attendance_entries e
    where employee_id = p_employee and date = p_date and action = 'checked_in' and (edit.at is null or e.at > edit.at);
    time_in := korvel.clock_time(clocked);
  end if;

  select e.at, e.changes ->> 'timeOut' as value into edit from public.korvel_attendance_entries e
  where employee_id = p_employee and date = p_date and e.changes ? 'timeOut' order by e.at desc, id desc limit 1;
  select max(e.at) into clocked from public.korvel_attendance_entries e
  where employee_id = p_employee and date = p_date and action = 'checked_out' and (edit.at is null or e.at > edit.at);
  time_out := coalesce(korvel.clock_time(clocked), edit.value);

  select e.at, e.changes ->> 'status' as value into edit from public.korvel_attendance_entries e
  where employee_id = p_employee and date = p_date and e.changes ? 'status' order by e.at desc, id desc limit 1;
  said := edit.value;
  select max(e.at) into clocked from public.korvel_attendance_entries e
  where employee_id = p_employee and date = p_date and action in ('checked_in', 'checked_out')
    and (edit.at is null or e.at > edit.at);
  if said is not null and clocked is null then
    status := said;
  elsif time_in is null then
    status := 'absent';
  elsif said = 'overtime' then
    status := said;
  else
    select korvel.minutes_of(shift_start) as start, korvel.minutes_of(shift_end) as finish into shift
    from public.korvel_attendance_entries e
    where employee_id = p_employee and date = p_date and coalesce(shift_start, shift_end) is not null
    order by e.at desc, id desc limit 1;
    status := case
      when korvel.minutes_of(time_in) > shift.start + 5 then 'late'
      when korvel.minutes_of(time_out) < shift.finish - 5 then 'half_day'
      when said = 'late' then 'late'
      else 'present'
    end;
  end if;

  for entry in
    select * from public.korvel_attendance_entries e where employee_id = p_employee and date = p_date order by e.at, id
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

-- The sheet from which wages are paid follows the entries, and an approval goes with the hours that were approved.
create function korvel.keep_attendance_sheet() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  day record;
  started timestamptz;
  ended timestamptz;
begin
  perform pg_advisory_xact_lock(hashtextextended(new.employee_id || ' ' || new.date, 0));
  select * into day from korvel.attendance_day(new.employee_id, new.date);
  started := (new.date + day.time_in::time) at time zone 'Asia/Manila';
  ended := (new.date + day.time_out::time) at time zone 'Asia/Manila';
  if ended < started then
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
create trigger keep_attendance_sheet after insert on public.korvel_attendance_entries
  for each row execute function korvel.keep_attendance_sheet();

-- Nobody writes hours into the sheet itself; whoever runs the payroll approves them there.
drop policy "members insert" on public.korvel_attendance_records;
revoke insert, update on public.korvel_attendance_records from authenticated;
grant update (approved_for_payroll, approved_at, pay_period_reference, updated_at)
  on public.korvel_attendance_records to authenticated;
select korvel.write_with_right(
  'korvel_attendance_records', '{update}', '{payroll.edit,payroll.approve,payroll.manage}'
);

select korvel.sync_table('korvel_attendance_entries', '{employees}');
