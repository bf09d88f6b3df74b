-- An order is uploaded anew with each change, ten times on its way through the kitchen. Only the copy that holds is of use to
-- anybody; kept with the others it would fill a small project within months.
create function korvel.drop_beaten_copies() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  beaten uuid[];
begin
  -- A copy that another upload is about to drop is left to it: neither waits for the other.
  select array_agg(id) into beaten from (
    select copy.id from public.korvel_vertical_sync_mutations copy
    where (copy.business_id, copy.entity_local_id, copy.entity_type) in (
      select business_id, entity_local_id, entity_type from latest
    ) and exists (
      select from public.korvel_vertical_sync_mutations better
      where better.business_id = copy.business_id and better.entity_local_id = copy.entity_local_id
        and better.entity_type = copy.entity_type
        -- Nobody replaces the record of another branch with one of their own that bears its name.
        and better.branch_local_id is not distinct from copy.branch_local_id
        -- Copies with a count of writes and copies without one are not compared: devices settle that by the record.
        and (korvel.revision_of(better.payload) is null) = (korvel.revision_of(copy.payload) is null)
        and (coalesce(korvel.revision_of(better.payload), 0), better.client_updated_at, better.id)
          > (coalesce(korvel.revision_of(copy.payload), 0), copy.client_updated_at, copy.id)
    )
    for update of copy skip locked
  ) found;
  if beaten is null then
    return null;
  end if;
  delete from public.korvel_vertical_sync_mutations where id = any(beaten);
  -- Their record is not gone: nobody has to hear of a deletion.
  delete from korvel.changes
  where dataset in (
      select unnest(datasets) from korvel.synced_tables where table_name = 'korvel_vertical_sync_mutations'
    )
    and table_name = 'korvel_vertical_sync_mutations' and entity_id = any(beaten);
  return null;
end
$$;

-- By its name it runs after "sync_insert", which notes the new copies.
create trigger sync_insert_settled after insert on public.korvel_vertical_sync_mutations referencing new table as latest
  for each statement execute function korvel.drop_beaten_copies();
