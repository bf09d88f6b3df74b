-- The building jobs that customers of a hardware store buy for: sales and orders name theirs.
create table public.korvel_projects (
  id uuid primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid not null,
  name text not null check (btrim(name) <> ''),
  customer_id text,
  customer_name text,
  notes text,
  status text not null default 'active' check (status in ('active', 'archived')),
  created_at timestamptz not null default now(),
  updated_at timestamptz not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_projects (business_id, branch_id, updated_at desc);
select korvel.share_with_members('korvel_projects', p_kind => 'sales');
select korvel.sync_table('korvel_projects', '{hardware}');
