-- What the caller may see and change. Policies compare with these sets, which PostgreSQL reads once per statement.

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

create function korvel.owned_businesses() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct business_id from public.korvel_users
  where auth_user_id = (select auth.uid()) and status = 'active' and role_id = 'owner'
$$;

-- Where the caller's role has one of these rights: as the owner chose for the role in that branch, else by default.
-- An owner keeps every right, and nobody makes more than a watcher of who only watches.
create function korvel.businesses_with_right(p_rights text[], p_default_roles text[]) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct member.business_id
  from public.korvel_users member
  left join public.korvel_role_permission_overrides chosen
    on chosen.business_id = member.business_id and chosen.branch_id = member.branch_id
    and chosen.role_id = member.role_id and member.role_id <> 'owner'
  where member.auth_user_id = (select auth.uid()) and member.status = 'active'
    and coalesce(chosen.active and chosen.permissions && p_rights, member.role_id = any(p_default_roles))
    and (member.role_id <> 'owner_monitor' or 'owner_monitor' = any(p_default_roles))
$$;

create function korvel.managed_businesses() returns setof uuid language sql stable set search_path = '' as $$
  select korvel.businesses_with_right('{settings.manage,store_profile.manage}', '{owner,super_admin}')
$$;

-- The branches that the caller works in. Whoever leads the business works in all of them.
create function korvel.own_branches() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct branch.id
  from public.korvel_users member
  join public.korvel_branches branch on branch.business_id = member.business_id
    and (branch.id = member.branch_id or member.role_id in ('owner', 'owner_monitor', 'super_admin'))
  where member.auth_user_id = (select auth.uid()) and member.status = 'active'
$$;

-- Also those that show theirs records of this kind ("sales", "payroll" …): the owner decides that in the settings.
create function korvel.visible_branches(p_kind text) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select own from korvel.own_branches() own
  union
  select branch.id
  from korvel.own_branches() own
  join public.korvel_branches home on home.id = own
  join public.korvel_branches branch on branch.business_id = home.business_id
  join public.korvel_businesses business on business.id = home.business_id
  where business.settings #> array[
    'receiptProfile', 'workspaceMainVisibility', home.id::text, branch.id::text, p_kind
  ] = 'true'
$$;

grant execute on function
  korvel.readable_businesses, korvel.writable_businesses, korvel.owned_businesses, korvel.businesses_with_right,
  korvel.managed_businesses, korvel.own_branches, korvel.visible_branches
to authenticated;

-- Opens a table with a column `business_id` to the people of each business: all of them read its rows, and all but
-- those who only watch write them. A row with a `branch_id` is for that branch alone, and for the branches to which
-- the owner shows records of this kind.
create function korvel.share_with_members(
  p_table text, p_writes text[] default '{insert,update,delete}', p_kind text default null
) returns void language plpgsql set search_path = '' as $$
declare
  is_private constant boolean := exists (
    select from pg_attribute where attrelid = format('public.%I', p_table)::regclass and attname = 'branch_id'
  );
  in_branch constant text := ' and (branch_id is null or branch_id in (select korvel.%s))';
  command text;
begin
  execute format('alter table public.%I enable row level security', p_table);
  execute format(
    'create policy "members read" on public.%I for select to authenticated
       using (business_id in (select korvel.readable_businesses())%s)',
    p_table, case when is_private then format(in_branch, format('visible_branches(%L)', p_kind)) end
  );
  foreach command in array array['insert', 'update', 'delete'] loop
    if command = any(p_writes) then
      execute format(
        'create policy "members %2$s" on public.%1$I for %2$s to authenticated %3$s
           (business_id in (select korvel.writable_businesses())%4$s)',
        p_table, command, case command when 'insert' then 'with check' else 'using' end,
        case when is_private then format(in_branch, 'own_branches()') end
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
create policy "members read their business" on public.korvel_businesses for select to authenticated
  using (id in (select korvel.readable_businesses()));
create policy "managers change their business" on public.korvel_businesses for update to authenticated
  using (id in (select korvel.managed_businesses()));

alter table public.korvel_branches enable row level security;
create policy "members read their branches" on public.korvel_branches for select to authenticated
  using (business_id in (select korvel.readable_businesses()));
create policy "managers change their branches" on public.korvel_branches for update to authenticated
  using (business_id in (select korvel.managed_businesses()));

select korvel.share_with_members('korvel_users', '{}', 'employees');
-- Whoever loses their place in a business hears of it, and why: a device must not go on selling for them.
create policy "everyone reads their own memberships" on public.korvel_users for select to authenticated
  using (auth_user_id = (select auth.uid()));
select korvel.announce_rows('korvel_users');

-- New workspaces and memberships come from procedures only.
revoke insert, update, delete on public.korvel_businesses, public.korvel_branches from authenticated;
grant update (settings, currency, timezone, updated_at) on public.korvel_businesses to authenticated;
grant update (branch_name, updated_at) on public.korvel_branches to authenticated;

select korvel.share_with_members('korvel_role_permission_overrides', '{insert,update}');
select korvel.announce_rows('korvel_role_permission_overrides');
-- Nobody widens their own rights.
alter policy "members insert" on public.korvel_role_permission_overrides
  with check (business_id in (select korvel.owned_businesses()));
alter policy "members update" on public.korvel_role_permission_overrides
  using (business_id in (select korvel.owned_businesses()));
