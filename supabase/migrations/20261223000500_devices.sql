-- Who sells on which device, and which devices belong to a branch.

create table public.korvel_cashier_sessions (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  -- One seat a device: its sales and its drawer keep the seat through every change of cashier.
  seat_id uuid not null default gen_random_uuid(),
  auth_user_id uuid not null references auth.users on delete cascade,
  device_id text not null,
  session_nonce uuid not null unique,
  acquired_at timestamptz not null default now(),
  last_active_at timestamptz not null default now(),
  ended_at timestamptz,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index korvel_cashier_sessions_device on public.korvel_cashier_sessions (branch_id, device_id, acquired_at desc);
create unique index korvel_cashier_sessions_one_a_seat on public.korvel_cashier_sessions (seat_id)
  where ended_at is null;
select korvel.share_with_members('korvel_cashier_sessions', '{}', 'employees');

create function public.ortano_acquire_cashier_session(
  p_business_id uuid,
  p_branch_id uuid,
  p_device_id text,
  p_session_nonce uuid,
  out session_id uuid,
  out seat_id uuid,
  out displaced_user_id uuid,
  out acquired_at timestamptz
) language plpgsql security definer set search_path = '' as $$
declare
  caller uuid := auth.uid();
  former public.korvel_cashier_sessions;
begin
  if not exists (
    select from public.korvel_users
    where auth_user_id = caller and business_id = p_business_id and branch_id = p_branch_id
      and role_id = 'cashier' and status = 'active'
  ) then
    raise exception 'cashier_membership_required' using errcode = '42501';
  end if;
  if coalesce(btrim(p_device_id), '') = '' or p_session_nonce is null then
    raise exception 'The device did not say who it is.' using errcode = '22023';
  end if;
  perform pg_advisory_xact_lock(hashtextextended(p_branch_id || ':' || p_device_id, 0));

  select * into former from public.korvel_cashier_sessions session
  where session.branch_id = p_branch_id and session.device_id = p_device_id
  order by session.acquired_at desc, session.id limit 1;
  update public.korvel_cashier_sessions session set ended_at = now()
  where session.seat_id = former.seat_id and session.ended_at is null;

  insert into public.korvel_cashier_sessions as session (
    business_id, branch_id, seat_id, auth_user_id, device_id, session_nonce
  ) values (
    p_business_id, p_branch_id, coalesce(former.seat_id, gen_random_uuid()), caller, p_device_id, p_session_nonce
  ) returning session.id, session.seat_id, session.acquired_at into session_id, seat_id, acquired_at;
  if former.ended_at is null and former.auth_user_id <> caller then
    displaced_user_id := former.auth_user_id;
  end if;
end
$$;

create function public.ortano_touch_cashier_session(p_session_id uuid) returns void
language sql security definer set search_path = '' as $$
  update public.korvel_cashier_sessions set last_active_at = now()
  where id = p_session_id and auth_user_id = auth.uid() and ended_at is null
$$;

create function public.ortano_release_cashier_session(p_session_id uuid) returns void
language sql security definer set search_path = '' as $$
  update public.korvel_cashier_sessions set last_active_at = now(), ended_at = now()
  where id = p_session_id and auth_user_id = auth.uid() and ended_at is null
$$;

-- Devices that an owner paired with one branch.
create table korvel.paired_devices (
  business_id uuid not null,
  branch_id uuid not null,
  device_id text not null,
  device_role text not null,
  paired_at timestamptz not null default now(),
  revoked_at timestamptz,
  primary key (business_id, device_id),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
alter table korvel.paired_devices enable row level security;

-- Tells only people of the business where one of its devices belongs.
create function public.ortano_get_cashier_device_scope(
  p_device_id text, out paired boolean, out business_id uuid, out branch_id uuid
) language plpgsql stable security definer set search_path = '' as $$
begin
  select true, device.business_id, device.branch_id into paired, business_id, branch_id
  from korvel.paired_devices device
  where device.device_id = p_device_id and device.revoked_at is null
    and device.business_id in (select korvel.readable_businesses())
  order by device.paired_at desc limit 1;
  paired := coalesce(paired, false);
end
$$;

-- Where stock may be sent: every branch of the business, whichever one the caller works in.
create function public.korvel_inventory_transfer_branch_directory(p_business_id uuid)
returns table (
  id uuid, branch_name text, is_primary boolean, status text, business_vertical text, updated_at timestamptz
) language sql stable set search_path = '' as $$
  select id, branch_name, is_primary, status, business_vertical, updated_at from public.korvel_branches
  where business_id = p_business_id order by is_primary desc, created_at, id
$$;

grant execute on function
  public.ortano_acquire_cashier_session, public.ortano_touch_cashier_session,
  public.ortano_release_cashier_session, public.ortano_get_cashier_device_scope,
  public.korvel_inventory_transfer_branch_directory
to authenticated;
