-- Whom the owner has let in, and for what: a role that is switched off, another branch's orders, everybody's pay, and the
-- owner's own choices.

-- Where the caller works. The owner can switch a role off in a branch, but not their own and not the cashiers'.
create function korvel.own_places() returns table (business_id uuid, branch_id uuid, role_id text)
language sql stable security definer set search_path = '' as $$
  select member.business_id, member.branch_id, member.role_id
  from public.korvel_users member
  where member.auth_user_id = (select auth.uid()) and member.status = 'active'
    and (member.role_id in ('owner', 'cashier') or not exists (
      select from public.korvel_role_permission_overrides chosen
      where chosen.business_id = member.business_id and chosen.branch_id = member.branch_id
        and chosen.role_id = member.role_id and not chosen.active
    ))
$$;
grant execute on function korvel.own_places to authenticated;

create or replace function korvel.writable_businesses() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct business_id from korvel.own_places() where role_id <> 'owner_monitor'
$$;

create or replace function korvel.businesses_with_right(p_rights text[], p_default_roles text[]) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct place.business_id
  from korvel.own_places() place
  left join public.korvel_role_permission_overrides chosen
    on chosen.business_id = place.business_id and chosen.branch_id = place.branch_id
    and chosen.role_id = place.role_id and place.role_id <> 'owner'
  where coalesce(chosen.permissions && p_rights, place.role_id = any(p_default_roles))
    and (place.role_id <> 'owner_monitor' or 'owner_monitor' = any(p_default_roles))
$$;

create or replace function korvel.own_branches() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct branch.id
  from korvel.own_places() place
  join public.korvel_branches branch on branch.business_id = place.business_id
    and (branch.id = place.branch_id or place.role_id in ('owner', 'owner_monitor', 'super_admin'))
$$;

-- Whose role is off has to hear when it is on again.
create policy "everyone reads the rights of their own role" on public.korvel_role_permission_overrides
  for select to authenticated using (
    exists (
      select from public.korvel_users member
      where member.auth_user_id = (select auth.uid()) and member.status = 'active'
        and member.business_id = korvel_role_permission_overrides.business_id
        and member.branch_id = korvel_role_permission_overrides.branch_id
        and member.role_id = korvel_role_permission_overrides.role_id
    )
  );

-- Orders, tickets and the records of patients and members are their branch's own. What is on the menu, and what it is
-- made of, is for the whole business.
alter policy "members read" on public.korvel_vertical_sync_mutations using (
  business_id in (select korvel.readable_businesses())
  and (
    branch_local_id is null
    or entity_type in ('unit_conversion', 'recipe', 'modifier_group', 'menu_item')
    or branch_local_id in (select branch::text from korvel.visible_branches('sales') branch)
  )
);
alter policy "members insert" on public.korvel_vertical_sync_mutations with check (
  business_id in (select korvel.writable_businesses())
  and (branch_local_id is null or branch_local_id in (select branch::text from korvel.own_branches() branch))
);
alter policy "members update" on public.korvel_vertical_sync_mutations using (
  business_id in (select korvel.writable_businesses())
  and (branch_local_id is null or branch_local_id in (select branch::text from korvel.own_branches() branch))
);

-- Every device tells how its branch is doing, and what everybody earns. Who reads that is who may open the reports.
create policy "who may see reports" on public.korvel_feature_monitor_snapshots as restrictive
  for select to authenticated using (
    business_id in (
      select korvel.businesses_with_right(
        '{reports.view}', '{owner,owner_monitor,branch_sales_manager,super_admin}'
      )
    )
    and (feature_key <> 'payroll' or business_id in (select korvel.payroll_businesses()))
  );

alter policy "members remove samples" on public.korvel_monitoring_events using (
  business_id in (select korvel.writable_businesses()) and branch_id in (select korvel.own_branches())
  and event_key like 'korvel-demo:%'
);

-- Who may change the settings could otherwise show themselves the sales and the pay of every branch.
create function korvel.keep_branch_visibility() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  profile constant jsonb := new.settings -> 'receiptProfile';
  chosen constant jsonb := old.settings #> '{receiptProfile,workspaceMainVisibility}';
begin
  if auth.uid() is null or exists (
    select from korvel.own_places() where business_id = new.id and role_id in ('owner', 'super_admin')
  ) then
    return new;
  end if;
  if jsonb_typeof(profile) = 'object' then
    new.settings := jsonb_set(
      new.settings, '{receiptProfile}',
      profile - 'workspaceMainVisibility'
        || case when chosen is null then '{}' else jsonb_build_object('workspaceMainVisibility', chosen) end
    );
  end if;
  return new;
end
$$;
create trigger keep_branch_visibility before update of settings on public.korvel_businesses
  for each row execute function korvel.keep_branch_visibility();

-- The support team answers to this address, and takes it for the sender's.
create function korvel.sign_support_ticket() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null then
    new.customer_email := nullif(auth.email(), '');
  end if;
  return new;
end
$$;
create trigger sign_ticket before insert on public.korvel_support_tickets
  for each row execute function korvel.sign_support_ticket();
