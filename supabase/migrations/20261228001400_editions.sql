-- What the services of the editions keep: orders and tickets of kitchens, menus, recipes, orders of clinics and laundries. Each
-- kind has a table. A record's fields belong to the services; the cloud keeps them whole and merges what two devices changed.
do $$
declare
  kind record;
begin
  for kind in
    select * from (values
      ('korvel_operational_orders', 'food_service', null),
      ('korvel_preparation_tickets', 'food_service', null),
      ('korvel_consumption_events', 'food_service', null),
      ('korvel_menu_items', 'food_service', 'catalogue_businesses'),
      ('korvel_modifier_groups', 'food_service', 'catalogue_businesses'),
      ('korvel_unit_conversions', 'food_service', 'catalogue_businesses'),
      ('korvel_recipes', 'food_service', 'catalogue_businesses'),
      ('korvel_laundry_services', 'laundry', 'catalogue_businesses'),
      ('korvel_capability_grants', 'workspace', 'managed_businesses'),
      ('korvel_retention_policies', 'workspace', 'managed_businesses'),
      ('korvel_party_profiles', 'customers', null),
      ('korvel_preparation_journals', 'food_service', null),
      ('korvel_hardware_quotations', 'quotations', null),
      ('korvel_fitness_entitlements', 'fitness', null),
      ('korvel_clinic_service_orders', 'clinic', null),
      ('korvel_clinic_privacy_policies', 'clinic', null),
      ('korvel_laundry_orders', 'laundry', null),
      ('korvel_numbering_policies', 'workspace', null)
    ) kinds (name, dataset, writers)
  loop
    execute format(
      'create table public.%1$I (
         id uuid primary key,
         business_id uuid not null references public.korvel_businesses on delete cascade,
         -- Null: for every branch.
         branch_id uuid,
         record jsonb not null,
         updated_at timestamptz not null,
         foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
       );
       create index on public.%1$I (business_id, branch_id, updated_at desc);', kind.name
    );
    perform korvel.share_with_members(kind.name, p_kind => 'sales');
    perform korvel.sync_table(kind.name, array[kind.dataset]);
    if kind.writers is not null then
      execute format(
        'create policy "right to insert" on public.%1$I as restrictive for insert to authenticated
           with check (business_id in (select korvel.%2$I()));
         create policy "right to update" on public.%1$I as restrictive for update to authenticated
           using (business_id in (select korvel.%2$I()));
         create policy "right to delete" on public.%1$I as restrictive for delete to authenticated
           using (business_id in (select korvel.%2$I()));', kind.name, kind.writers
      );
    end if;
  end loop;
end
$$;

-- What a kitchen makes with every guest is made in a branch.
alter table public.korvel_operational_orders alter column branch_id set not null;
alter table public.korvel_preparation_tickets alter column branch_id set not null;
alter table public.korvel_consumption_events alter column branch_id set not null;

-- What customers have ordered for another day, with what they have paid of it. Every till of the branch takes the rest.
create table public.korvel_advance_orders (
  id uuid primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid not null,
  record jsonb not null,
  updated_at timestamptz not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_advance_orders (business_id, branch_id, updated_at desc);
select korvel.share_with_members('korvel_advance_orders', p_kind => 'sales');
select korvel.sync_table('korvel_advance_orders', '{customers}');

-- Every till of the branch reads what was ordered ahead, and tells the kitchen of all that is due. One order that somebody
-- wrote past the app, without its dishes or payments, kept all others from the kitchen.
create function korvel.require_whole_order() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null and not (
    jsonb_typeof(new.record -> 'lines') is not distinct from 'array' and korvel.is_list_of_records(new.record -> 'lines')
    and jsonb_typeof(new.record -> 'payments') is not distinct from 'array'
    and korvel.is_list_of_records(new.record -> 'payments')
    and not jsonb_path_exists(new.record, 'lax $.payments[*] ? (!(exists (@.amount ? (@.type() == "number"))))')
    and jsonb_typeof(new.record -> 'total') is not distinct from 'number'
    and coalesce(new.record ->> 'readyAt', '') ~ '^\d{4}-\d\d-\d\dT\d\d:\d\d'
  ) then
    raise exception 'This is no order.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger a_whole_record before insert or update on public.korvel_advance_orders
  for each row execute function korvel.require_whole_order();

-- Open bills and tickets stand in one list at every till and station of the branch, too.
create function korvel.require_whole_bill() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null and not (
    jsonb_typeof(new.record) is not distinct from 'object' and korvel.is_list_of_records(new.record -> 'lines')
    and coalesce(jsonb_typeof(new.record -> 'lineIds'), 'array') = 'array'
  ) then
    raise exception 'This is no order.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger a_whole_record before insert or update on public.korvel_operational_orders
  for each row execute function korvel.require_whole_bill();
create trigger a_whole_record before insert or update on public.korvel_preparation_tickets
  for each row execute function korvel.require_whole_bill();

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
