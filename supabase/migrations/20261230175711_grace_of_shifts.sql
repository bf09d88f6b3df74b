-- Whoever comes within the time that their shift gives them is on time in their portal and on the watching phone, too: as
-- `withGrace` in the app.
create function korvel.grace_of(p_branch uuid, p_shift_start text, p_shift_end text) returns integer
language sql stable security definer set search_path = '' as $$
  select greatest(5, max((shift.record ->> 'graceMinutes')::numeric)::integer)
  from public.korvel_branches branch join public.korvel_hr_records shift on shift.business_id = branch.business_id
  where branch.id = p_branch and coalesce(shift.branch_id, p_branch) = p_branch and shift.record ->> 'kind' = 'shift'
    and (shift.record ->> 'active')::boolean and shift.record ->> 'startTime' = p_shift_start
    and shift.record ->> 'endTime' = p_shift_end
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
      when came > shift.start + korvel.grace_of(p_branch, shift.shift_start, shift.shift_end) then 'late'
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
