-- Invitations that give an employee access to the app. The owner makes them; the edge function sends them.
create table public.korvel_employee_invitations (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  local_id text not null,
  email text not null check (email = lower(btrim(email)) and email like '%_@_%'),
  full_name text,
  phone text,
  role_id text not null check (
    role_id in (
      'owner', 'owner_monitor', 'branch_sales_manager', 'cashier', 'customer_service', 'vertical_operator',
      'schedule_supervisor', 'super_admin'
    )
  ),
  workspace_app text not null default 'korvel' check (workspace_app in ('korvel', 'tovani')),
  status text not null default 'pending' check (status in ('pending', 'accepted', 'cancelled', 'inactive')),
  email_delivery_status text not null default 'not_configured',
  email_delivery_error text,
  email_provider_message_id text,
  email_last_attempted_at timestamptz,
  accepted_by uuid references auth.users on delete set null,
  accepted_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, local_id)
);
create index korvel_employee_invitations_email on public.korvel_employee_invitations (email) where status = 'pending';

alter table public.korvel_employee_invitations enable row level security;
revoke delete on public.korvel_employee_invitations from authenticated;
create policy "owners read" on public.korvel_employee_invitations for select to authenticated
  using (business_id in (select korvel.owned_businesses()));
create policy "owners invite" on public.korvel_employee_invitations for insert to authenticated
  with check (business_id in (select korvel.owned_businesses()) and status = 'pending');
create policy "owners follow up" on public.korvel_employee_invitations for update to authenticated
  using (business_id in (select korvel.owned_businesses()));

-- Accepts the newest invitation that waits for the caller's own, confirmed e-mail address. One that is a month old lets
-- nobody in any more, nor does one from before they lost their place in the business.
create function public.korvel_accept_employee_invitation(
  out accepted boolean, out workspace_app text, out business_id uuid, out branch_id uuid
) language plpgsql security definer set search_path = '' as $$
declare
  caller auth.users;
  invitation public.korvel_employee_invitations;
begin
  accepted := false;
  select * into caller from auth.users where id = auth.uid() and email_confirmed_at is not null;
  select * into invitation from public.korvel_employee_invitations waiting
  where waiting.email = lower(caller.email) and waiting.status = 'pending'
    and waiting.updated_at > now() - interval '30 days'
    and not exists (
      select from public.korvel_users member
      where member.auth_user_id = caller.id and member.business_id = waiting.business_id
        and member.status <> 'active' and member.updated_at >= waiting.updated_at
    )
  order by waiting.created_at desc limit 1 for update;
  if invitation.id is null then
    return;
  end if;
  insert into public.korvel_users as member (
    auth_user_id, business_id, branch_id, role_id, status, full_name, email
  ) values (
    caller.id, invitation.business_id, invitation.branch_id, invitation.role_id, 'active', invitation.full_name,
    invitation.email
  )
  on conflict on constraint korvel_users_auth_user_id_business_id_branch_id_key do update set
    role_id = excluded.role_id, status = 'active', updated_at = now()
  -- An owner who opens a link meant for somebody else stays the owner.
  where member.role_id <> 'owner';
  update public.korvel_employee_invitations
  set status = 'accepted', accepted_by = caller.id, accepted_at = now(), updated_at = now()
  where id = invitation.id;
  accepted := true;
  workspace_app := invitation.workspace_app;
  business_id := invitation.business_id;
  branch_id := invitation.branch_id;
end
$$;

-- Ends what an accepted invitation gave. Answers false when there was nothing to end.
create function public.korvel_revoke_employee_access(p_business_id uuid, p_local_id text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  invitation public.korvel_employee_invitations;
begin
  if p_business_id is null or p_business_id not in (select korvel.owned_businesses()) then
    raise exception 'owner_membership_required' using errcode = '42501';
  end if;
  select * into invitation from public.korvel_employee_invitations
  where business_id = p_business_id and local_id = p_local_id and status = 'accepted' for update;
  update public.korvel_users set status = 'inactive', updated_at = now()
  where auth_user_id = invitation.accepted_by and business_id = p_business_id
    and branch_id = invitation.branch_id and role_id <> 'owner';
  if not found then
    return false;
  end if;
  update public.korvel_employee_invitations set status = 'inactive', updated_at = now() where id = invitation.id;
  return true;
end
$$;

grant execute on function public.korvel_accept_employee_invitation, public.korvel_revoke_employee_access
to authenticated;

-- A reset code has six digits, and anybody may have one sent or invite an address. These limits keep them from trying
-- all codes and from flooding an address.
create table korvel.mail_attempts (
  email_hash bytea not null,
  action text not null,
  attempted_at timestamptz not null default now()
);
create index mail_attempts_recent on korvel.mail_attempts (email_hash, action, attempted_at);
alter table korvel.mail_attempts enable row level security;

-- For the edge functions alone. Counts the attempt and answers whether it may go ahead.
create function public.korvel_allow_mail_attempt(p_email text, p_action text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  hashed bytea := sha256(convert_to(lower(btrim(p_email)), 'utf8'));
  recent integer;
begin
  perform pg_advisory_xact_lock(hashtextextended(encode(hashed, 'hex'), 0));
  delete from korvel.mail_attempts where attempted_at < now() - interval '15 minutes';
  select count(*) into recent from korvel.mail_attempts
  where email_hash = hashed and action = p_action;
  if recent >= 5 then
    return false;
  end if;
  insert into korvel.mail_attempts (email_hash, action) values (hashed, p_action);
  return true;
end
$$;
