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
select korvel.share_with_members('korvel_role_permission_overrides', '{insert,update}');
select korvel.announce_rows('korvel_role_permission_overrides');

-- Nobody widens their own rights.
alter policy "members insert" on public.korvel_role_permission_overrides
  with check (business_id in (select korvel.owned_businesses()));
alter policy "members update" on public.korvel_role_permission_overrides
  using (business_id in (select korvel.owned_businesses()));
