-- Four digits are found in seconds by whoever holds their hash, however slow it is. So nobody reads the hashes of staff's
-- PINs any more: a till that does not know a PIN asks the cloud, which answers a few tries. Only the owner's own devices
-- get them, to check PINs on a first day without a network too.

drop table public.korvel_quick_pins;
delete from korvel.synced_tables where table_name = 'korvel_quick_pins';
delete from korvel.changes where table_name = 'korvel_quick_pins';
drop function korvel.has_staff_pin;

-- Says that somebody has a PIN, and which one: it changes with the PIN, and goes into its hash.
alter table public.korvel_employees add column pin_salt text;

-- The PIN by which an owner lets somebody void a sale or change a day that is over. It holds on every till of the branch.
create table public.korvel_branch_pins (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  pin_salt text,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
select korvel.share_with_members('korvel_branch_pins', '{insert,update}');
select korvel.write_with_right('korvel_branch_pins', '{insert,update}', '{settings.manage}', '{owner,super_admin}');
create policy "under its own id" on public.korvel_branch_pins as restrictive for insert to authenticated
  with check (id = branch_id);
create policy "stays there" on public.korvel_branch_pins as restrictive for update to authenticated using (id = branch_id);
select korvel.sync_table('korvel_branch_pins', '{employees}');

-- Of employees and of branches. Two devices may each set a PIN: both hashes arrive, and that of the salt which holds counts.
create table korvel.pins (
  holder uuid not null,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  pin_salt text not null,
  pin_hash text not null,
  set_at timestamptz not null default now(),
  primary key (holder, pin_salt)
);
create index on korvel.pins (business_id);
create table korvel.pin_tries (
  holder uuid not null,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  tried_by uuid not null,
  wrong integer not null,
  locked_until timestamptz,
  primary key (holder, tried_by)
);
create index on korvel.pin_tries (business_id);
alter table korvel.pins enable row level security;
alter table korvel.pin_tries enable row level security;

-- The PINs that hold now.
create view korvel.valid_pins as
  select pin.* from korvel.pins pin
  left join public.korvel_employees employee on employee.id = pin.holder and employee.deleted_at is null
  left join public.korvel_branch_pins branch on branch.id = pin.holder
  where pin.pin_salt = coalesce(employee.pin_salt, branch.pin_salt);
alter view korvel.valid_pins set (security_invoker = on);

-- Whoever sets a PIN can come in as its holder: the owner for all, whoever hires staff for staff, and whoever may change
-- the settings for the branch.
create function public.korvel_set_quick_pins(p_business_id uuid, p_pins jsonb) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from jsonb_to_recordset(p_pins) pin(holder uuid)
    left join public.korvel_employees employee on employee.id = holder and business_id = p_business_id
    where not coalesce(
      p_business_id in (select korvel.owned_businesses()) and employee.id is not null
      or korvel.is_staff(role_id) and korvel.is_staff(coalesce(app_role_id, role_id)) and branch_id in (
        select korvel.branches_with_right(
          '{payroll.create,payroll.edit,payroll.manage}', '{owner,super_admin,branch_sales_manager}'
        )
      )
      or holder in (
        select id from public.korvel_branches branch where branch.business_id = p_business_id
          and id in (select korvel.branches_with_right('{settings.manage}', '{owner,super_admin}'))
      ), false
    )
  ) then
    raise exception 'You may not set this PIN.' using errcode = '42501';
  end if;
  insert into korvel.pins (holder, business_id, pin_salt, pin_hash)
  select holder, p_business_id, pin_salt, pin_hash
  from jsonb_to_recordset(p_pins) pin(holder uuid, pin_salt text, pin_hash text)
  on conflict do nothing;
  delete from korvel.pins old using jsonb_to_recordset(p_pins) pin(holder uuid)
  where old.holder = pin.holder and old.set_at < now() - interval '30 days'
    and not exists (select from korvel.valid_pins valid where valid.holder = old.holder and valid.pin_salt = old.pin_salt);
end
$$;

-- 'right', 'wrong', 'locked', or 'unknown' while the PIN has yet to arrive from the device on which it was set. Whoever
-- guesses waits for a quarter of an hour after the fifth wrong PIN, and twice as long after each one more. Nobody locks
-- out anybody but themselves.
create function public.korvel_check_quick_pin(p_holder uuid, p_pin_salt text, p_pin_hash text) returns text
language plpgsql security definer set search_path = '' as $$
declare
  kept korvel.pins;
  tries korvel.pin_tries;
begin
  select * into kept from korvel.valid_pins
  where holder = p_holder and pin_salt = p_pin_salt and business_id in (select korvel.readable_businesses());
  if kept.holder is null then
    return 'unknown';
  end if;
  insert into korvel.pin_tries values (p_holder, kept.business_id, auth.uid(), 0) on conflict do nothing;
  select * into tries from korvel.pin_tries where holder = p_holder and tried_by = auth.uid() for update;
  if tries.locked_until > now() then
    return 'locked';
  elsif kept.pin_hash = p_pin_hash then
    delete from korvel.pin_tries where holder = p_holder and tried_by = auth.uid();
    return 'right';
  end if;
  update korvel.pin_tries set
    wrong = tries.wrong + 1,
    locked_until = case when tries.wrong >= 4 then now() + interval '15 minutes' * 2 ^ least(tries.wrong - 4, 7) end
  where holder = p_holder and tried_by = auth.uid();
  return 'wrong';
end
$$;

create function public.korvel_owner_quick_pins(p_business_id uuid, p_holders uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object('holder', holder, 'salt', pin_salt, 'hash', pin_hash)), '[]')
  from korvel.valid_pins
  where holder = any(p_holders) and business_id = p_business_id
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
