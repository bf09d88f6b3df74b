-- What the services of the editions keep: menus, recipes, orders of clinics and laundries. Each kind has a table, as the
-- orders of the kitchens have, and the cloud merges what two devices changed in a record.
do $$
declare
  kind record;
begin
  for kind in
    select * from (values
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

-- Before, they all travelled as uploads of whole records through one table, of which the newest copy held.
drop function public.business_module_vertical_projection_snapshot;
drop table public.korvel_vertical_sync_mutations;
drop function korvel.merge_vertical_copy, korvel.drop_beaten_copies, korvel.revision_of;
delete from korvel.synced_tables where table_name = 'korvel_vertical_sync_mutations';
delete from korvel.changes where table_name = 'korvel_vertical_sync_mutations';
