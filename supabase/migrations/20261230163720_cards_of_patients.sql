-- A card and its link name the customer, too: in a clinic they belong to whom a doctor treats.
select korvel.of_patient(name, 'customer_id') from unnest(array[
  'korvel_customer_program_enrollments', 'korvel_loyalty_entries', 'korvel_customer_passes', 'korvel_memberships',
  'korvel_reward_claims'
]) name;

-- A provider's new patient: all that is on file of them reaches that provider's devices, as if it had just been written. A pull
-- passes over what its reader could not see then.
create or replace function korvel.care_for() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  kind korvel.kinds;
begin
  insert into korvel.care
  select new.business_id, provider.id, new.patient_id from public.korvel_providers provider
  where provider.business_id = new.business_id and new.patient_id is not null and provider.id::text in (
    select new.record ->> 'providerId'
    union all
    select line ->> 'providerId' from jsonb_array_elements(new.record -> 'lines') line
    union all
    select time ->> 'taken' from jsonb_array_elements(korvel.times_of(new.record)) time
  )
  on conflict do nothing;
  if not found then
    return null;
  end if;
  for kind in select * from korvel.kinds where patient is not null order by table_name loop
    execute format(
      'update korvel.changes set version = null, changed_at = clock_timestamp()
       where business_id = $1 and dataset = $2 and table_name = $3 and operation <> ''DELETE''
         and entity_id in (select id from public.%I where business_id = $1 and %I = $4)', kind.table_name, kind.patient
    ) using new.business_id, kind.dataset, kind.table_name, new.patient_id;
  end loop;
  insert into korvel.changing_transactions values (pg_current_xact_id()) on conflict do nothing;
  return null;
end
$$;
