-- How a business comes into the cloud: by one procedure, which older versions of the app call by other names.

-- The one place that creates a workspace. It answers an existing one to an owner who asks again.
create function korvel.create_owner_workspace(
  p_business_name text,
  p_branch_name text,
  p_currency text,
  p_timezone text,
  p_full_name text,
  p_business_vertical text,
  p_vertical_settings jsonb,
  p_business_id uuid,
  p_branch_id uuid,
  p_user_id uuid,
  out business_id uuid,
  out branch_id uuid,
  out user_id uuid,
  out created boolean
) language plpgsql security definer set search_path = '' as $$
declare
  caller uuid := auth.uid();
begin
  if caller is null then
    raise exception 'Sign in to create a workspace.' using errcode = '42501';
  end if;
  if coalesce(btrim(p_business_name), '') = '' then
    raise exception 'Enter the business name.' using errcode = '22023';
  end if;
  -- A device may repeat the call while its first one still runs.
  perform pg_advisory_xact_lock(hashtextextended(coalesce(p_business_id, caller)::text, 0));

  select member.business_id, member.branch_id, member.id, false
  into business_id, branch_id, user_id, created
  from public.korvel_users member
  where member.auth_user_id = caller and member.role_id = 'owner' and member.status = 'active'
    and (p_business_id is null or member.business_id = p_business_id)
  order by member.created_at, member.id
  limit 1;
  if found then
    return;
  end if;
  if exists (select from public.korvel_businesses where id = p_business_id) then
    raise exception 'This workspace belongs to another account.' using errcode = '42501';
  end if;

  insert into public.korvel_businesses (
    id, business_name, business_vertical, vertical_settings, currency, timezone
  ) values (
    coalesce(p_business_id, gen_random_uuid()),
    btrim(p_business_name),
    coalesce(nullif(btrim(p_business_vertical), ''), 'retail'),
    coalesce(p_vertical_settings, '{}'),
    coalesce(nullif(btrim(p_currency), ''), 'PHP'),
    coalesce(nullif(btrim(p_timezone), ''), 'Asia/Manila')
  ) returning id into business_id;

  insert into public.korvel_branches (id, business_id, branch_name, is_primary, business_vertical)
  select
    coalesce(p_branch_id, gen_random_uuid()),
    business.id,
    coalesce(nullif(btrim(p_branch_name), ''), 'Main Branch'),
    true,
    business.business_vertical
  from public.korvel_businesses business
  where business.id = create_owner_workspace.business_id
  returning id into branch_id;

  insert into public.korvel_users (id, auth_user_id, business_id, branch_id, role_id, full_name, email)
  values (
    coalesce(p_user_id, gen_random_uuid()),
    caller,
    business_id,
    branch_id,
    'owner',
    nullif(btrim(p_full_name), ''),
    nullif(auth.email(), '')
  ) returning id into user_id;
  created := true;
end
$$;

create function public.ortano_create_owner_workspace_v4(
  p_business_name text,
  p_branch_name text,
  p_currency text,
  p_timezone text,
  p_full_name text,
  p_business_vertical text,
  p_vertical_settings jsonb,
  p_business_id uuid,
  p_branch_id uuid,
  p_user_id uuid,
  out business_id uuid,
  out branch_id uuid,
  out user_id uuid,
  out created boolean
) language sql security definer set search_path = '' as $$
  select * from korvel.create_owner_workspace(
    p_business_name, p_branch_name, p_currency, p_timezone, p_full_name, p_business_vertical,
    p_vertical_settings, p_business_id, p_branch_id, p_user_id
  )
$$;

create function public.ortano_create_owner_workspace_v3(
  p_business_name text,
  p_branch_name text,
  p_currency text,
  p_timezone text,
  p_full_name text,
  p_business_vertical text,
  p_vertical_settings jsonb,
  p_business_id uuid,
  p_branch_id uuid,
  p_user_id uuid,
  out business_id uuid,
  out branch_id uuid,
  out user_id uuid,
  out created boolean
) language sql security definer set search_path = '' as $$
  select * from korvel.create_owner_workspace(
    p_business_name, p_branch_name, p_currency, p_timezone, p_full_name, p_business_vertical,
    p_vertical_settings, p_business_id, p_branch_id, p_user_id
  )
$$;

create function public.ortano_create_passwordless_owner_workspace_v1(
  p_business_name text,
  p_business_id uuid,
  p_branch_id uuid,
  p_user_id uuid,
  p_business_vertical text,
  p_vertical_settings jsonb,
  p_branch_name text,
  p_currency text,
  p_timezone text,
  p_full_name text,
  out business_id uuid,
  out branch_id uuid,
  out user_id uuid,
  out created boolean
) language sql security definer set search_path = '' as $$
  select * from korvel.create_owner_workspace(
    p_business_name, p_branch_name, p_currency, p_timezone, p_full_name, p_business_vertical,
    p_vertical_settings, p_business_id, p_branch_id, p_user_id
  )
$$;

create function public.korvel_bootstrap_owner_v2(
  p_business_name text,
  p_branch_name text,
  p_currency text,
  p_timezone text,
  p_full_name text,
  p_business_id uuid,
  p_branch_id uuid,
  p_user_id uuid,
  out business_id uuid,
  out branch_id uuid,
  out user_id uuid,
  out created boolean
) language sql security definer set search_path = '' as $$
  select * from korvel.create_owner_workspace(
    p_business_name, p_branch_name, p_currency, p_timezone, p_full_name, null, null, p_business_id,
    p_branch_id, p_user_id
  )
$$;

create function public.korvel_bootstrap_owner(
  p_business_name text,
  p_branch_name text,
  p_currency text,
  p_timezone text,
  p_full_name text,
  out business_id uuid,
  out branch_id uuid,
  out user_id uuid,
  out created boolean
) language sql security definer set search_path = '' as $$
  select * from korvel.create_owner_workspace(
    p_business_name, p_branch_name, p_currency, p_timezone, p_full_name, null, null, null, null, null
  )
$$;

create function public.korvel_update_business_public_identity(
  p_business_id uuid, p_business_name text, p_business_vertical text
) returns void language plpgsql security definer set search_path = '' as $$
begin
  if p_business_id is null or p_business_id not in (select korvel.managed_businesses()) then
    raise exception 'You may not change this business.' using errcode = '42501';
  end if;
  -- Branches that had the business's vertical move with it; one that had its own keeps it.
  update public.korvel_branches branch
  set business_vertical = p_business_vertical, updated_at = now()
  from public.korvel_businesses business
  where business.id = p_business_id and branch.business_id = business.id
    and branch.business_vertical = business.business_vertical
    and nullif(p_business_vertical, '') <> business.business_vertical;
  update public.korvel_businesses
  set
    business_name = coalesce(nullif(btrim(p_business_name), ''), business_name),
    business_vertical = coalesce(nullif(p_business_vertical, ''), business_vertical),
    updated_at = now()
  where id = p_business_id;
end
$$;

grant execute on function
  public.ortano_create_owner_workspace_v4, public.ortano_create_owner_workspace_v3,
  public.ortano_create_passwordless_owner_workspace_v1, public.korvel_bootstrap_owner_v2,
  public.korvel_bootstrap_owner, public.korvel_update_business_public_identity
to authenticated;
