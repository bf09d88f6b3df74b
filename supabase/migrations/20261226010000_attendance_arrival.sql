-- What a time clock says is believed as far as the cloud can see it. Hours that arrive when they happen are written down as
-- they are. Those of a till that was offline arrive too, and say that only the device knows when they happened: whoever
-- calls the cloud by hand to have come earlier is seen by whoever pays them.

alter table public.korvel_attendance_entries
  add column arrived_late boolean not null default false,
  add column sent_by_name text;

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
  if employee.id is null and new.employee_id <> auth.uid() then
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
    new.business_id in (select korvel.owned_businesses()) or employee.user_account_id is distinct from auth.uid()::text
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

-- `p_sent_at` is what the sender's clock says now. What is there already stays as it is.
create function public.korvel_record_attendance(
  p_business_id uuid, p_entries jsonb, p_sent_at timestamptz, p_epochs jsonb default '{}'
) returns void language plpgsql set search_path = '' as $$
declare
  added constant jsonb := (
    select jsonb_agg(entry) from jsonb_array_elements(p_entries) entry
    where not exists (select from public.korvel_attendance_entries where id = (entry ->> 'id')::uuid)
  );
begin
  if added is null then
    return;
  end if;
  perform set_config(
    'korvel.clock_of_sender', case when abs(extract(epoch from now() - p_sent_at)) > 120 then 'wrong' else '' end, true
  );
  perform public.korvel_write_records(p_business_id, 'korvel_attendance_entries', added, p_epochs);
end
$$;
grant execute on function public.korvel_record_attendance to authenticated;
