-- What a kitchen makes with every guest: orders, the stations' tickets and what they use of the stock. A record's fields
-- belong to the services; the cloud keeps them whole and merges them field by field.
do $$
declare
  name text;
begin
  foreach name in array '{korvel_operational_orders,korvel_preparation_tickets,korvel_consumption_events}'::text[] loop
    execute format(
      'create table public.%1$I (
         id uuid primary key,
         business_id uuid not null references public.korvel_businesses on delete cascade,
         branch_id uuid not null,
         record jsonb not null,
         updated_at timestamptz not null,
         foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
       );
       create index on public.%1$I (business_id, branch_id, updated_at desc);', name
    );
    perform korvel.share_with_members(name, p_kind => 'sales');
    perform korvel.sync_table(name, '{food_service}');
  end loop;
end
$$;

-- Of the editions' other records a device says what it knew of them, too: a change that was made on an old copy is merged
-- with the one that holds, and nothing of before a reset is taken.
alter table public.korvel_vertical_sync_mutations add column base jsonb, add column reset_epoch bigint;

create function korvel.merge_vertical_copy() returns trigger language plpgsql set search_path = '' as $$
declare
  holding public.korvel_vertical_sync_mutations;
begin
  if new.branch_local_id ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then
    perform korvel.require_epoch(new.business_id, new.branch_local_id::uuid, new.reset_epoch);
  end if;
  -- Two copies that come at the same moment would each miss the other.
  perform pg_advisory_xact_lock(hashtextextended('editions of ' || new.business_id, 0));
  select * into holding from public.korvel_vertical_sync_mutations copy
  where copy.business_id = new.business_id and copy.entity_local_id = new.entity_local_id
    and copy.entity_type = new.entity_type and copy.branch_local_id is not distinct from new.branch_local_id
  order by copy.idempotency_key = new.idempotency_key desc, korvel.revision_of(copy.payload) desc nulls last,
    copy.client_updated_at desc, copy.id desc
  limit 1;
  if holding.idempotency_key = new.idempotency_key then
    -- It has arrived before, and may have been merged then.
    new.payload := holding.payload;
    new.client_updated_at := holding.client_updated_at;
  elsif new.base is not null and new.operation = 'upsert' and holding.operation = 'upsert'
    and holding.payload is distinct from new.base
  then
    new.payload := korvel.merge_fields(new.base, new.payload, holding.payload);
    new.client_updated_at := greatest(new.client_updated_at, holding.client_updated_at + interval '1 millisecond');
  end if;
  new.base := null;
  return new;
end
$$;
create trigger merge_copy before insert on public.korvel_vertical_sync_mutations
  for each row execute function korvel.merge_vertical_copy();
