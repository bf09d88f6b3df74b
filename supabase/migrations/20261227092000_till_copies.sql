-- Whoever was let go may have copied what their till signs in with, or its sign-in, and went on from home in a colleague's name.
-- Now every entering with a PIN gives the till another secret and ends what came before: a copy is worth nothing once
-- somebody has entered there again. Where the copy was faster, the till has to be connected anew, and the copy is out.

-- The secret is too long to be guessed. Wrong ones only kept out the till itself, for whoever knew its id.
alter table korvel.till_keys drop column wrong_tries, drop column locked_until;

drop function public.korvel_open_till;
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
grant execute on function public.korvel_open_till to service_role;

-- Every device on which somebody who manages roles has logged in is a till, their own phone too. When they are let go, one at
-- which nobody ever entered with a PIN goes with them; those where staff work stay, and stand in the owner's list.
alter table public.korvel_tills add column connected_by uuid;

create or replace function public.korvel_connect_till(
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
