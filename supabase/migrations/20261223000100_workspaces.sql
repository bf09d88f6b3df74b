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

-- What a role may do in one branch, where the owner has changed it. Everybody's devices keep to it.
create table public.korvel_role_permission_overrides (
  business_id uuid not null,
  branch_id uuid not null,
  role_id text not null,
  permissions text[] not null default '{}',
  active boolean not null default true,
  updated_at timestamptz not null default now(),
  updated_by_email text,
  primary key (business_id, branch_id, role_id),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
