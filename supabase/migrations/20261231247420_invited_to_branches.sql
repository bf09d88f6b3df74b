-- A manager who was invited to the second branch was let into the first, where the owner stood who invited them: an invitation names
-- all the branches for which it is.
alter table public.korvel_employee_invitations add branch_ids uuid[] not null default '{}';

create function korvel.invited_to(p_invitation public.korvel_employee_invitations) returns uuid[]
language sql stable set search_path = '' as $$
  select array(
    select id from public.korvel_branches
    where business_id = p_invitation.business_id and status = 'active' and (
      id = any(p_invitation.branch_ids) or p_invitation.branch_ids = '{}' and id = p_invitation.branch_id
    ) order by id <> p_invitation.branch_id, created_at
  )
$$;

create or replace function public.korvel_accept_employee_invitation(
  p_invitation_id uuid, out accepted boolean, out workspace_app text, out business_id uuid, out branch_id uuid
) language plpgsql security definer set search_path = '' as $$
declare
  invitation public.korvel_employee_invitations;
  places uuid[];
begin
  accepted := false;
  select * into invitation from public.korvel_employee_invitations
  where id = p_invitation_id and id in (select waiting.id from korvel.waiting_invitations() waiting) for update;
  places := korvel.invited_to(invitation);
  if invitation.id is null or places = '{}' then
    return;
  end if;
  insert into public.korvel_users as member (
    auth_user_id, business_id, branch_id, role_id, status, full_name, email
  )
  select auth.uid(), invitation.business_id, place, invitation.role_id, 'active', invitation.full_name, invitation.email
  from unnest(places) place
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
  branch_id := places[1];
end
$$;

create or replace function public.korvel_revoke_employee_access(p_business_id uuid, p_local_id text) returns boolean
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
    and branch_id = any(invitation.branch_ids || invitation.branch_id) and role_id <> 'owner';
  if not found then
    return false;
  end if;
  update public.korvel_employee_invitations set status = 'inactive', updated_at = now() where id = invitation.id;
  return true;
end
$$;

-- Whom the owner moves to another branch works there at once, with the account that they have, and no more where they were.
create function korvel.follow_workplaces() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  places constant uuid[] := array(
    select id from public.korvel_branches
    where business_id = new.business_id and status = 'active' and new.assigned_branch_ids ? id::text
  );
  own public.korvel_users;
begin
  select * into own from public.korvel_users
  where business_id = new.business_id and auth_user_id::text = new.user_account_id and status = 'active'
    and (korvel.is_staff(role_id) or role_id = 'branch_sales_manager') limit 1;
  if own.id is null or places = '{}' or new.business_id not in (select korvel.owned_businesses()) then
    return null;
  end if;
  insert into public.korvel_users as member (auth_user_id, business_id, branch_id, role_id, full_name, email)
  select own.auth_user_id, own.business_id, place, own.role_id, own.full_name, own.email from unnest(places) place
  on conflict on constraint korvel_users_auth_user_id_business_id_branch_id_key do update set
    role_id = excluded.role_id, status = 'active', updated_at = now()
  where member.status <> 'active';
  update public.korvel_users set status = 'inactive', updated_at = now()
  where business_id = own.business_id and auth_user_id = own.auth_user_id and status = 'active' and branch_id <> all(places)
    and (korvel.is_staff(role_id) or role_id = 'branch_sales_manager');
  return null;
end
$$;
create trigger follow_workplaces after update of assigned_branch_ids on public.korvel_employees for each row
  when (new.user_account_id is not null and old.assigned_branch_ids is distinct from new.assigned_branch_ids)
  execute function korvel.follow_workplaces();
