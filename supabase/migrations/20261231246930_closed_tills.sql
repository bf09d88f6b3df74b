-- Staff of a closed branch went on selling there by their PIN: its tills handed in and read nothing, and nobody told them why. A till
-- hears now that its branch is gone, and whoever has an account there that they were not sent away.
alter table public.korvel_tills add closed_at timestamptz;
update public.korvel_tills till set closed_at = branch.updated_at
from public.korvel_branches branch
where branch.business_id = till.business_id and branch.id = till.branch_id and branch.status = 'archived' and till.disconnected_at is null;

create or replace function public.korvel_change_branch(
  p_business_id uuid, p_branch_id uuid, p_deed text, p_pin_salt text default null, p_pin_hash text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  branch public.korvel_branches;
  main uuid;
  answer text := 'right';
begin
  if p_business_id is null or p_business_id not in (select korvel.owned_businesses()) then
    raise exception 'Only the workspace owner can change its branches.' using errcode = '42501';
  end if;
  perform from public.korvel_businesses where id = p_business_id for update;
  select * into branch from public.korvel_branches where business_id = p_business_id and id = p_branch_id;
  if branch.status is distinct from 'active' then
    raise exception 'This branch is no longer active.' using errcode = '22023';
  end if;
  select id into main from public.korvel_branches where business_id = p_business_id and is_primary;
  if p_deed = 'delete' and branch.is_primary then
    raise exception 'Assign another Main Branch before deleting this branch.' using errcode = '22023';
  end if;
  if exists (select from korvel.valid_pins where business_id = p_business_id and holder = main) then
    answer := korvel.check_pin(p_business_id, main, p_pin_salt, p_pin_hash, auth.uid());
  end if;
  if answer <> 'right' then
    return jsonb_build_object('refused', answer);
  end if;
  if p_deed = 'delete' then
    -- Its records stay, for reports and whoever has to answer for them.
    update public.korvel_branches set status = 'archived', updated_at = now() where id = p_branch_id;
    update public.korvel_tills set paused_at = coalesce(paused_at, now()), closed_at = now()
    where business_id = p_business_id and branch_id = p_branch_id and disconnected_at is null;
    update public.korvel_users member set branch_id = main, updated_at = now()
    where business_id = p_business_id and branch_id = p_branch_id and role_id in ('owner', 'owner_monitor', 'super_admin')
      and not exists (
        select from public.korvel_users other
        where other.business_id = p_business_id and other.branch_id = main and other.auth_user_id = member.auth_user_id
      );
    update public.korvel_users set status = 'closed', updated_at = now()
    where business_id = p_business_id and branch_id = p_branch_id and status = 'active';
  elsif p_deed = 'main' then
    update public.korvel_branches set is_primary = false, updated_at = now() where id = main;
    update public.korvel_branches set is_primary = true, updated_at = now() where id = p_branch_id;
  else
    raise exception 'There is no such change.' using errcode = '22023';
  end if;
  return jsonb_build_object('done', p_deed);
end
$$;

-- Whoever gets another role, or comes back, does so where the business still is.
create function korvel.stay_closed() returns trigger language plpgsql set search_path = '' as $$
begin
  new.status := old.status;
  return new;
end
$$;
create trigger stay_closed before update of status on public.korvel_users
  for each row when (old.status = 'closed' and new.branch_id = old.branch_id) execute function korvel.stay_closed();
