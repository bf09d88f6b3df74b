-- Four digits are found in seconds by whoever holds their hash, however slow it is. So nobody reads the hashes of staff's
-- PINs any more: a till that does not know a PIN asks the cloud, which answers a few tries. Only the owner's own devices
-- get them, to check PINs on a first day without a network too.

drop table public.korvel_quick_pins;
delete from korvel.synced_tables where table_name = 'korvel_quick_pins';
delete from korvel.changes where table_name = 'korvel_quick_pins';
drop function korvel.has_staff_pin;

-- Says that somebody has a PIN, and which one: it changes with the PIN, and goes into its hash.
alter table public.korvel_employees add column pin_salt text;

-- Two devices may each set a PIN. Both hashes arrive, and that of the salt which holds counts.
create table korvel.quick_pins (
  employee_id uuid not null references public.korvel_employees on delete cascade,
  pin_salt text not null,
  pin_hash text not null,
  set_at timestamptz not null default now(),
  primary key (employee_id, pin_salt)
);
create table korvel.quick_pin_tries (
  employee_id uuid not null references public.korvel_employees on delete cascade,
  tried_by uuid not null,
  wrong integer not null,
  locked_until timestamptz,
  primary key (employee_id, tried_by)
);
alter table korvel.quick_pins enable row level security;
alter table korvel.quick_pin_tries enable row level security;

-- Whoever sets a PIN can come in as its holder: the owner for all, whoever hires staff for staff.
create function public.korvel_set_quick_pins(p_business_id uuid, p_pins jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  given constant uuid[] := array(select employee_id from jsonb_to_recordset(p_pins) pin(employee_id uuid));
begin
  if exists (
    select from unnest(given) pin(id) left join public.korvel_employees employee
      on employee.id = pin.id and business_id = p_business_id
    where employee.id is null or not (
      business_id in (select korvel.owned_businesses())
      or korvel.is_staff(role_id) and korvel.is_staff(coalesce(app_role_id, role_id)) and branch_id in (
        select korvel.branches_with_right(
          '{payroll.create,payroll.edit,payroll.manage}', '{owner,super_admin,branch_sales_manager}'
        )
      )
    )
  ) then
    raise exception 'You may not set this PIN.' using errcode = '42501';
  end if;
  delete from korvel.quick_pins known using public.korvel_employees employee
  where known.employee_id = any(given) and employee.id = known.employee_id
    and known.pin_salt is distinct from employee.pin_salt and known.set_at < now() - interval '30 days';
  insert into korvel.quick_pins (employee_id, pin_salt, pin_hash)
  select employee_id, pin_salt, pin_hash from jsonb_to_recordset(p_pins) pin(employee_id uuid, pin_salt text, pin_hash text)
  on conflict do nothing;
end
$$;

-- 'right', 'wrong', 'locked', or 'unknown' while the PIN has yet to arrive from the device on which it was set. Whoever
-- guesses waits for a quarter of an hour after the fifth wrong PIN, and twice as long after each one more. Nobody locks
-- out anybody but themselves.
create function public.korvel_check_quick_pin(p_employee_id uuid, p_pin_salt text, p_pin_hash text) returns text
language plpgsql security definer set search_path = '' as $$
declare
  kept text;
  tries korvel.quick_pin_tries;
begin
  select pin.pin_hash into kept
  from public.korvel_employees employee
  join korvel.quick_pins pin on pin.employee_id = employee.id and pin.pin_salt = employee.pin_salt
  where employee.id = p_employee_id and employee.pin_salt = p_pin_salt and deleted_at is null
    and business_id in (select korvel.readable_businesses());
  if kept is null then
    return 'unknown';
  end if;
  insert into korvel.quick_pin_tries values (p_employee_id, auth.uid(), 0) on conflict do nothing;
  select * into tries from korvel.quick_pin_tries
  where employee_id = p_employee_id and tried_by = auth.uid() for update;
  if tries.locked_until > now() then
    return 'locked';
  elsif kept = p_pin_hash then
    delete from korvel.quick_pin_tries where employee_id = p_employee_id and tried_by = auth.uid();
    return 'right';
  end if;
  update korvel.quick_pin_tries set
    wrong = tries.wrong + 1,
    locked_until = case when tries.wrong >= 4 then now() + interval '15 minutes' * 2 ^ least(tries.wrong - 4, 7) end
  where employee_id = p_employee_id and tried_by = auth.uid();
  return 'wrong';
end
$$;

create function public.korvel_owner_quick_pins(p_business_id uuid, p_employee_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(
    jsonb_agg(jsonb_build_object('employeeId', employee.id, 'salt', pin.pin_salt, 'hash', pin.pin_hash)), '[]'
  )
  from public.korvel_employees employee
  join korvel.quick_pins pin on pin.employee_id = employee.id and pin.pin_salt = employee.pin_salt
  where employee.id = any(p_employee_ids) and business_id = p_business_id
    and business_id in (select korvel.owned_businesses())
$$;
grant execute on function public.korvel_set_quick_pins, public.korvel_check_quick_pin, public.korvel_owner_quick_pins
  to authenticated;

create or replace function korvel.guard_granted_role() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is null or pg_trigger_depth() > 1 or new.business_id in (select korvel.owned_businesses())
    or tg_op = 'UPDATE' and (
      new.role_id, new.app_role_id, new.app_access_enabled, new.user_account_id, new.device_login_enabled,
      new.pin_login_enabled, new.pin_salt
    ) is not distinct from (
      old.role_id, old.app_role_id, old.app_access_enabled, old.user_account_id, old.device_login_enabled,
      old.pin_login_enabled, old.pin_salt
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
