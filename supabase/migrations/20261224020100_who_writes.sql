-- What a sign-in alone is not enough for: bills, the menu and hours for pay. And what nobody can say: that a record is from
-- tomorrow, or that somebody else has told the audit trail of it.

-- As korvel.businesses_with_right, for records of one branch: whoever manages a branch is a cashier in the next.
create function korvel.branches_with_right(p_rights text[], p_default_roles text[]) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct branch.id
  from korvel.own_places() place
  left join public.korvel_role_permission_overrides chosen
    on chosen.business_id = place.business_id and chosen.branch_id = place.branch_id
    and chosen.role_id = place.role_id and place.role_id <> 'owner'
  join public.korvel_branches branch on branch.business_id = place.business_id
    and (branch.id = place.branch_id or place.role_id in ('owner', 'owner_monitor', 'super_admin'))
  where coalesce(chosen.permissions && p_rights, place.role_id = any(p_default_roles))
    and (place.role_id <> 'owner_monitor' or 'owner_monitor' = any(p_default_roles))
$$;
grant execute on function korvel.branches_with_right to authenticated;

-- Narrows who writes the rows of a table that is shared with members: to those with one of these rights in the branch.
create function korvel.write_with_right(
  p_table text, p_writes text[], p_rights text[], p_default_roles text[] default '{owner,super_admin,branch_sales_manager}'
) returns void language plpgsql set search_path = '' as $$
declare
  command text;
begin
  foreach command in array p_writes loop
    execute format(
      'create policy "right to %2$s" on public.%1$I as restrictive for %2$s to authenticated %3$s
         (branch_id in (select korvel.branches_with_right(%4$L, %5$L)))',
      p_table, command, case command when 'insert' then 'with check' else 'using' end, p_rights, p_default_roles
    );
  end loop;
end
$$;

select korvel.write_with_right('korvel_bills', '{insert,update}', '{bills.manage}');
select korvel.write_with_right('korvel_bills', '{delete}', '{bills.delete}');

-- Prices, recipes and what a role may do hold in every branch. Orders, tickets and customers are everybody's work.
create function korvel.catalogue_businesses() returns setof uuid language sql stable set search_path = '' as $$
  select korvel.businesses_with_right(
    '{products.manage,products.create,products.edit,products.archive,inventory.manage}',
    '{owner,super_admin,branch_sales_manager}'
  )
$$;
grant execute on function korvel.catalogue_businesses to authenticated;
create policy "right to insert" on public.korvel_vertical_sync_mutations as restrictive for insert to authenticated
  with check (case
    when entity_type in ('unit_conversion', 'recipe', 'modifier_group', 'menu_item', 'laundry_service')
      then business_id in (select korvel.catalogue_businesses())
    when entity_type in ('capability_grant', 'retention_policy') then business_id in (select korvel.managed_businesses())
    else true
  end);
create policy "right to update" on public.korvel_vertical_sync_mutations as restrictive for update to authenticated
  using (case
    when entity_type in ('unit_conversion', 'recipe', 'modifier_group', 'menu_item', 'laundry_service')
      then business_id in (select korvel.catalogue_businesses())
    when entity_type in ('capability_grant', 'retention_policy') then business_id in (select korvel.managed_businesses())
    else true
  end);

-- Everybody's device uploads hours, with the approval that it knows. From staff it changes none: it stays with the hours
-- that were approved, and goes with them.
create function korvel.keep_approval() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is null or new.branch_id in (
    select korvel.branches_with_right(
      '{attendance.manage,payroll.edit,payroll.approve,payroll.manage}', '{owner,super_admin,branch_sales_manager}'
    )
  ) then
    return new;
  end if;
  if tg_op = 'UPDATE' and (new.employee_id, new.attendance_date, new.status, new.time_in, new.time_out, new.breaks)
    is not distinct from (old.employee_id, old.attendance_date, old.status, old.time_in, old.time_out, old.breaks)
  then
    new.approved_for_payroll := old.approved_for_payroll;
    new.approved_at := old.approved_at;
    new.pay_period_reference := old.pay_period_reference;
    new.approval_version := old.approval_version;
  else
    new.approved_for_payroll := false;
    new.approved_at := null;
    new.pay_period_reference := null;
  end if;
  return new;
end
$$;
create trigger keep_approval before insert or update on public.korvel_attendance_records
  for each row execute function korvel.keep_approval();

-- A till uploads what its staff did, also for those who have gone home. So the actor is what the till says, and beside it
-- stands whose account said so.
create function korvel.sign_event() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null then
    new.actor := coalesce(new.actor, '{}') || jsonb_build_object('sentBy', (
      select jsonb_strip_nulls(jsonb_build_object(
        'id', auth.uid(), 'name', member.full_name, 'email', member.email, 'role', member.role_id
      ))
      from public.korvel_users member
      where member.auth_user_id = auth.uid() and member.business_id = new.business_id
      order by member.branch_id = new.branch_id desc limit 1
    ));
  end if;
  return new;
end
$$;
create trigger sign_event before insert on public.korvel_monitoring_events
  for each row execute function korvel.sign_event();

-- The newest copy of a record holds. From a clock that runs ahead it would hold against every correction, for years.
create function korvel.end_with_today() returns trigger language plpgsql set search_path = '' as $$
begin
  return jsonb_populate_record(new, jsonb_build_object(tg_argv[0], clock_timestamp()));
end
$$;

create function korvel.date_by_the_cloud(p_table regclass) returns void language plpgsql set search_path = '' as $$
declare
  dated text;
begin
  for dated in
    select attname from pg_attribute
    where attrelid = p_table and attname ~ '(created|updated)_at$' and not attisdropped
      and not exists (select from pg_trigger where tgrelid = p_table and tgname = 'no_later_' || attname)
  loop
    execute format(
      'create trigger %1$I before insert or update on %2$s for each row when (new.%3$I > clock_timestamp())
         execute function korvel.end_with_today(%3$L)', 'no_later_' || dated, p_table, dated
    );
  end loop;
end
$$;
select korvel.date_by_the_cloud(oid) from pg_class where relnamespace = 'public'::regnamespace and relkind = 'r';

alter function korvel.share_with_members rename to open_to_members;
create function korvel.share_with_members(
  p_table text, p_writes text[] default '{insert,update,delete}', p_kind text default null
) returns void language sql set search_path = '' as $$
  select korvel.open_to_members(p_table, p_writes, p_kind);
  select korvel.date_by_the_cloud(format('public.%I', p_table)::regclass);
$$;
