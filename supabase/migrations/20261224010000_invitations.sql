-- Anybody can open a business and invite any address. Whoever has a place already is asked before they get another one:
-- an invitation is looked at first, and accepted by its own id.
drop function public.korvel_accept_employee_invitation();

-- Those that wait for the caller's own, confirmed e-mail address, newest first. One that is a month old lets nobody in any
-- more, nor does one from before they lost their place in the business.
create function korvel.waiting_invitations() returns setof public.korvel_employee_invitations
language sql stable security definer set search_path = '' as $$
  select waiting.* from public.korvel_employee_invitations waiting
  join auth.users caller on caller.id = auth.uid() and caller.email_confirmed_at is not null
    and lower(caller.email) = waiting.email
  where waiting.status = 'pending' and waiting.updated_at > now() - interval '30 days'
    and not exists (
      select from public.korvel_users member
      where member.auth_user_id = caller.id and member.business_id = waiting.business_id
        and member.status <> 'active' and member.updated_at >= waiting.updated_at
    )
  order by waiting.created_at desc
$$;

-- The newest of them, with what its reader decides by; null when there is none. A business can bear any name: its owner's
-- e-mail tells it from another one of that name.
create function public.korvel_waiting_invitation() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'id', waiting.id,
    'business_name', left(business.business_name, 80),
    'role_id', waiting.role_id,
    'owner_name', left(owner.full_name, 80),
    'owner_email', owner.email,
    'works_already', exists (
      select from public.korvel_users member where member.auth_user_id = auth.uid() and member.status = 'active'
    )
  )
  from korvel.waiting_invitations() waiting
  join public.korvel_businesses business on business.id = waiting.business_id
  left join lateral (
    select member.full_name, account.email from public.korvel_users member
    join auth.users account on account.id = member.auth_user_id
    where member.business_id = business.id and member.role_id = 'owner' and member.status = 'active'
    order by member.created_at limit 1
  ) owner on true
  limit 1
$$;

create function public.korvel_accept_employee_invitation(
  p_invitation_id uuid, out accepted boolean, out workspace_app text, out business_id uuid, out branch_id uuid
) language plpgsql security definer set search_path = '' as $$
declare
  invitation public.korvel_employee_invitations;
begin
  accepted := false;
  select * into invitation from public.korvel_employee_invitations
  where id = p_invitation_id and id in (select waiting.id from korvel.waiting_invitations() waiting) for update;
  if invitation.id is null then
    return;
  end if;
  insert into public.korvel_users as member (
    auth_user_id, business_id, branch_id, role_id, status, full_name, email
  ) values (
    auth.uid(), invitation.business_id, invitation.branch_id, invitation.role_id, 'active', invitation.full_name,
    invitation.email
  )
  on conflict on constraint korvel_users_auth_user_id_business_id_branch_id_key do update set
    role_id = excluded.role_id, status = 'active', updated_at = now()
  -- An owner who opens a link meant for somebody else stays the owner.
  where member.role_id <> 'owner';
  update public.korvel_employee_invitations
  set status = 'accepted', accepted_by = auth.uid(), accepted_at = now(), updated_at = now()
  where id = invitation.id;
  accepted := true;
  workspace_app := invitation.workspace_app;
  business_id := invitation.business_id;
  branch_id := invitation.branch_id;
end
$$;

grant execute on function public.korvel_waiting_invitation, public.korvel_accept_employee_invitation to authenticated;

-- Whoever signed up with somebody else's address knows its password. The link that an invited employee opens confirms the
-- address: before it goes out, nothing of that account may be left but its name.
create function public.korvel_disown_unconfirmed_account(p_email text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  account uuid;
begin
  update auth.users set encrypted_password = null, updated_at = now()
  where email = lower(btrim(p_email)) and email_confirmed_at is null returning id into account;
  delete from auth.sessions where user_id = account;
end
$$;
grant execute on function public.korvel_disown_unconfirmed_account to service_role;
