-- Businesses, their branches and who works in them.
--
-- Everything starts closed: a function runs for nobody and a signed-out visitor reads no table until a
-- migration says so (an extension's functions too). A refused read is an error; an empty answer would look
-- like "there are no records".
alter default privileges revoke execute on functions from public;
alter default privileges in schema public revoke execute on functions from anon, authenticated;
alter default privileges in schema public revoke all on tables from anon;
alter default privileges in schema public revoke truncate, references, trigger on tables from authenticated;

-- Helpers that policies and procedures share. The API does not serve this schema.
create schema korvel;
grant usage on schema korvel to authenticated, service_role;

create table public.korvel_businesses (
  id uuid primary key default gen_random_uuid(),
  business_name text not null check (btrim(business_name) <> ''),
  business_vertical text not null default 'retail' check (
    business_vertical in (
      'retail', 'cafe', 'resto', 'hardware', 'fitness', 'clinic', 'laundry', 'salon', 'duvozoz', 'lawfirm'
    )
  ),
  vertical_settings jsonb not null default '{}',
  currency text not null default 'PHP',
  timezone text not null default 'Asia/Manila',
  status text not null default 'active',
  settings jsonb not null default '{}',
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);

create table public.korvel_branches (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_name text not null check (btrim(branch_name) <> ''),
  is_primary boolean not null default false,
  status text not null default 'active',
  business_vertical text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  -- Other tables refer to a branch together with its business, so that the two can never disagree.
  unique (business_id, id)
);
create unique index korvel_branches_one_primary on public.korvel_branches (business_id) where is_primary;

create table public.korvel_users (
  id uuid primary key default gen_random_uuid(),
  auth_user_id uuid not null references auth.users on delete cascade,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid not null,
  role_id text not null check (
    role_id in (
      'owner', 'owner_monitor', 'branch_sales_manager', 'cashier', 'customer_service', 'vertical_operator',
      'schedule_supervisor', 'super_admin'
    )
  ),
  status text not null default 'active',
  full_name text,
  email text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (auth_user_id, business_id, branch_id)
);
create index korvel_users_business on public.korvel_users (business_id, branch_id);

-- The caller's businesses. Policies compare with these sets, which PostgreSQL reads once per statement.
create function korvel.readable_businesses() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct business_id from public.korvel_users
  where auth_user_id = (select auth.uid()) and status = 'active'
$$;

create function korvel.writable_businesses() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct business_id from public.korvel_users
  where auth_user_id = (select auth.uid()) and status = 'active' and role_id <> 'owner_monitor'
$$;

create function korvel.managed_businesses() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct business_id from public.korvel_users
  where auth_user_id = (select auth.uid()) and status = 'active'
    and role_id in ('owner', 'branch_sales_manager', 'super_admin')
$$;

grant execute on function korvel.readable_businesses(), korvel.writable_businesses(),
  korvel.managed_businesses() to authenticated;

-- Opens a table with a column `business_id` to the people of each business: all of them read its rows, and
-- all but those who only watch write them.
create function korvel.share_with_members(p_table text, p_writes text[] default '{insert,update,delete}')
returns void language plpgsql set search_path = '' as $$
declare
  command text;
begin
  execute format('alter table public.%I enable row level security', p_table);
  execute format(
    'create policy "members read" on public.%I for select to authenticated
       using (business_id in (select korvel.readable_businesses()))',
    p_table
  );
  foreach command in array array['insert', 'update', 'delete'] loop
    if command = any(p_writes) then
      execute format(
        'create policy "members %2$s" on public.%1$I for %2$s to authenticated %3$s
           (business_id in (select korvel.writable_businesses()))',
        p_table, command, case command when 'insert' then 'with check' else 'using' end
      );
    else
      execute format('revoke %s on public.%I from authenticated', command, p_table);
    end if;
  end loop;
end
$$;

-- Lets devices subscribe to a table's rows. The whole old row is kept for the subscription's filter, so that
-- a deletion reaches those who follow the business; only its key is sent.
create function korvel.announce_rows(p_table text) returns void language plpgsql set search_path = '' as $$
begin
  execute format('alter table public.%I replica identity full', p_table);
  execute format('alter publication supabase_realtime add table public.%I', p_table);
end
$$;

alter table public.korvel_businesses enable row level security;
alter table public.korvel_branches enable row level security;
alter table public.korvel_users enable row level security;

create policy "members read their business" on public.korvel_businesses for select to authenticated
  using (id in (select korvel.readable_businesses()));
create policy "managers change their business" on public.korvel_businesses for update to authenticated
  using (id in (select korvel.managed_businesses()));
create policy "members read their branches" on public.korvel_branches for select to authenticated
  using (business_id in (select korvel.readable_businesses()));
create policy "managers change their branches" on public.korvel_branches for update to authenticated
  using (business_id in (select korvel.managed_businesses()));
create policy "members read their colleagues" on public.korvel_users for select to authenticated
  using (business_id in (select korvel.readable_businesses()));

-- New workspaces and memberships come from procedures only.
revoke insert, update, delete on public.korvel_businesses, public.korvel_branches, public.korvel_users
  from authenticated;
grant update (settings, currency, timezone, updated_at) on public.korvel_businesses to authenticated;
grant update (branch_name, updated_at) on public.korvel_branches to authenticated;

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
