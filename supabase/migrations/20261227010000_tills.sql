-- Staff who open a till with a quick PIN have no sign-in of their own. The till has one: whoever manages roles connects it
-- by signing in there once, and it then works for its branch, as whoever entered their PIN last, and as nobody who leads.

create table public.korvel_tills (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  device_id text not null,
  device_name text,
  -- Nobody's account: it has neither a mailbox nor a password.
  auth_user_id uuid unique references auth.users on delete set null,
  employee_id uuid,
  -- What they may do. Null: nothing, until somebody enters who still works here.
  role_id text,
  connected_at timestamptz not null default now(),
  last_used_at timestamptz,
  disconnected_at timestamptz,
  connected_by uuid,
  unique (branch_id, device_id),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_tills (employee_id);
alter table public.korvel_tills enable row level security;
create policy "managers of roles read" on public.korvel_tills for select to authenticated
  using (branch_id in (select korvel.branches_with_right('{roles.manage}', '{owner,super_admin}')));
-- Also after its end: it has to hear of that.
create policy "a till reads about itself" on public.korvel_tills for select to authenticated
  using (auth_user_id = (select auth.uid()));
select korvel.grant_by_policies('public.korvel_tills');
select korvel.announce_rows('korvel_tills');

-- Each entering with a PIN gives the till another secret and ends what came before: a copy that somebody took home is worth
-- nothing once somebody has entered there again. Where the copy was faster, the till has to be connected anew, and the copy is
-- out. A secret is too long to be guessed: no wrong one keeps the till itself out.
create table korvel.till_keys (
  till_id uuid primary key references public.korvel_tills on delete cascade,
  secret_hash text not null
);
alter table korvel.till_keys enable row level security;

create or replace function korvel.own_places() returns table (business_id uuid, branch_id uuid, role_id text)
language sql stable security definer set search_path = '' as $$
  select place.business_id, place.branch_id, place.role_id
  from (
    select member.business_id, member.branch_id, member.role_id from public.korvel_users member
    where member.auth_user_id = (select auth.uid()) and member.status = 'active'
    union all
    select till.business_id, till.branch_id, till.role_id from public.korvel_tills till
    where till.auth_user_id = (select auth.uid()) and till.role_id is not null
  ) place
  where place.role_id in ('owner', 'cashier') or not exists (
    select from public.korvel_role_permission_overrides chosen
    where chosen.business_id = place.business_id and chosen.branch_id = place.branch_id
      and chosen.role_id = place.role_id and not chosen.active
  )
$$;

create or replace function korvel.employing_businesses() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select business_id from public.korvel_users where auth_user_id = (select auth.uid()) and status = 'active'
  union
  select business_id from public.korvel_tills where auth_user_id = (select auth.uid()) and role_id is not null
$$;

-- Four digits open a till. They open nobody's wages, whatever cashiers may see.
create or replace function korvel.payroll_businesses() returns setof uuid language sql stable set search_path = '' as $$
  select korvel.businesses_with_right(
    '{payroll.view,payroll.manage}', '{owner,owner_monitor,branch_sales_manager,super_admin}'
  )
  where not coalesce(auth.jwt() -> 'app_metadata' ? 'till', false)
$$;

create function korvel.role_at_till(p_employee public.korvel_employees) returns text
language sql immutable set search_path = '' as $$
  select case
    when p_employee.deleted_at is not null or p_employee.status not in ('active', 'on_leave')
      or p_employee.app_access_enabled is false or p_employee.device_login_enabled is false
      or p_employee.pin_login_enabled is not true then null
    when korvel.is_staff(coalesce(p_employee.app_role_id, p_employee.role_id))
      then coalesce(p_employee.app_role_id, p_employee.role_id)
    else 'cashier'
  end
$$;

-- Whoever loses their access has no till to go on with.
create function korvel.follow_till_staff() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_tills set role_id = korvel.role_at_till(new)
  where employee_id = new.id and business_id = new.business_id and disconnected_at is null
    and role_id is distinct from korvel.role_at_till(new);
  return null;
end
$$;
create trigger follow_till_staff after insert or update on public.korvel_employees
  for each row execute function korvel.follow_till_staff();

create function korvel.till_hash(p_till_id uuid, p_secret text) returns text
language sql immutable set search_path = '' as $$
  select encode(sha256(convert_to(p_till_id || ':' || p_secret, 'utf8')), 'hex')
$$;

-- False: it was disconnected after the caller had signed in there. Only somebody who signs in anew connects it again.
create function public.korvel_connect_till(
  p_till_id uuid, p_branch_id uuid, p_device_id text, p_device_name text, p_secret_hash text
) returns boolean language plpgsql security definer set search_path = '' as $$
declare
  known public.korvel_tills;
begin
  if p_branch_id not in (select korvel.branches_with_right('{roles.manage}', '{owner,super_admin}')) then
    raise exception 'You may not connect a till to this branch.' using errcode = '42501';
  end if;
  perform pg_advisory_xact_lock(hashtextextended(p_branch_id || ' till ' || p_device_id, 0));
  select * into known from public.korvel_tills where branch_id = p_branch_id and device_id = p_device_id;
  if known.disconnected_at > (select created_at from auth.sessions where id = (auth.jwt() ->> 'session_id')::uuid) then
    return false;
  end if;
  delete from public.korvel_tills where id = known.id and id <> p_till_id;
  insert into public.korvel_tills (id, business_id, branch_id, device_id, device_name, connected_by)
  select p_till_id, business_id, id, p_device_id, p_device_name, auth.uid()
  from public.korvel_branches where id = p_branch_id
  on conflict (id) do update set
    device_name = excluded.device_name, disconnected_at = null, connected_by = excluded.connected_by
    where korvel_tills.branch_id = p_branch_id and korvel_tills.device_id = p_device_id;
  if not found then
    raise exception 'This is another till.' using errcode = '42501';
  end if;
  insert into korvel.till_keys (till_id, secret_hash) values (p_till_id, p_secret_hash)
  on conflict (till_id) do update set secret_hash = excluded.secret_hash;
  return true;
end
$$;

create function public.korvel_disconnect_till(p_till_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_tills set disconnected_at = coalesce(disconnected_at, now()), role_id = null
  where id = p_till_id
    and branch_id in (select korvel.branches_with_right('{roles.manage}', '{owner,super_admin}'));
  if not found then
    raise exception 'You may not disconnect this till.' using errcode = '42501';
  end if;
end
$$;
grant execute on function public.korvel_connect_till, public.korvel_disconnect_till to authenticated;

-- For the edge function, which signs a till in: why it may not, or the address of its account where it has one.
create function public.korvel_open_till(
  p_till_id uuid, p_secret text, p_employee_id uuid, p_next_hash text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  till public.korvel_tills;
  employee public.korvel_employees;
  address text;
begin
  perform from korvel.till_keys
  where till_id = p_till_id and secret_hash = korvel.till_hash(p_till_id, p_secret) for update;
  if not found then
    return '{"error": "till_unknown"}';
  end if;
  select * into employee from public.korvel_employees
  where id = p_employee_id and business_id = (select business_id from public.korvel_tills where id = p_till_id);
  update public.korvel_tills set
    employee_id = p_employee_id, last_used_at = now(),
    -- Somebody hired here a moment ago is on their way to the cloud, and sells already.
    role_id = case when employee.id is null then 'cashier' else korvel.role_at_till(employee) end
  where id = p_till_id and disconnected_at is null returning * into till;
  if till.id is null then
    return '{"error": "till_disconnected"}';
  elsif till.role_id is null then
    return '{"error": "access_ended"}';
  end if;
  select email into address from auth.users where id = till.auth_user_id;
  if address is not null then
    update korvel.till_keys set secret_hash = coalesce(p_next_hash, secret_hash) where till_id = till.id;
    delete from auth.sessions where user_id = till.auth_user_id;
  end if;
  return jsonb_build_object('businessId', till.business_id, 'branchId', till.branch_id, 'email', address);
end
$$;

-- The device itself leaves the business.
create function public.korvel_remove_till(p_till_id uuid, p_secret text) returns void
language sql security definer set search_path = '' as $$
  delete from public.korvel_tills till using korvel.till_keys key
  where till.id = p_till_id and key.till_id = till.id and key.secret_hash = korvel.till_hash(p_till_id, p_secret)
$$;
grant execute on function public.korvel_open_till, public.korvel_remove_till to service_role;

-- Whoever holds a till could otherwise give its account a password or a mailbox, and use it elsewhere.
create function korvel.keep_till_account() returns trigger language plpgsql set search_path = '' as $$
begin
  raise exception 'The account of a till has no password.' using errcode = '42501';
end
$$;
create trigger keep_till_account before update on auth.users for each row when (
  old.raw_app_meta_data ? 'till' and (
    new.email is distinct from old.email or new.encrypted_password is distinct from old.encrypted_password
  )
) execute function korvel.keep_till_account();

-- A till is nobody: beside what it sends stands who works at it, or the device where the cloud does not know them.
create function korvel.person_at_till() returns jsonb language sql stable security definer set search_path = '' as $$
  select jsonb_strip_nulls(jsonb_build_object(
    'id', coalesce(employee.id, till.id), 'name', coalesce(employee.full_name, till.device_name), 'role', till.role_id
  ))
  from public.korvel_tills till
  left join public.korvel_employees employee on employee.id = till.employee_id and employee.business_id = till.business_id
  where till.auth_user_id = auth.uid()
$$;
create function korvel.sign_for_till() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  person constant jsonb := korvel.person_at_till();
begin
  if person is null then
    return new;
  elsif tg_table_name = 'korvel_monitoring_events' then
    new.actor := new.actor || jsonb_build_object('sentBy', person);
  else
    new.sent_by_name := person ->> 'name';
  end if;
  return new;
end
$$;
-- After those that sign for people: triggers run in the order of their names.
create trigger sign_for_till before insert on public.korvel_monitoring_events
  for each row execute function korvel.sign_for_till();
create trigger sign_for_till before insert on public.korvel_attendance_entries
  for each row execute function korvel.sign_for_till();

-- Every device on which somebody who manages roles has logged in is a till, their own phone too. When they are let go, one at
-- which nobody ever entered with a PIN goes with them; those where staff work stay, and stand in the owner's list.
create function korvel.disconnect_own_devices() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_tills set disconnected_at = now(), role_id = null
  where connected_by = new.auth_user_id and business_id = new.business_id and last_used_at is null
    and disconnected_at is null and not exists (
      select from public.korvel_users
      where auth_user_id = new.auth_user_id and business_id = new.business_id and status = 'active'
    );
  return null;
end
$$;
create trigger disconnect_own_devices after update of status on public.korvel_users
  for each row when (old.status = 'active' and new.status <> 'active') execute function korvel.disconnect_own_devices();
