-- How devices write their records, whatever the table: in batches, and of a record that exists only what was changed, so
-- that a change made on an old copy keeps what others have changed since.

-- Holds the records for this transaction, in an order that is the same for everybody, and answers which exist: those too
-- that the caller may not see, because a change of such a record is refused and not taken for a new one.
create function korvel.hold_records(p_table text, p_ids uuid[]) returns uuid[]
language plpgsql security definer set search_path = '' as $$
declare
  known uuid[];
begin
  if not exists (select from korvel.synced_tables where table_name = p_table) then
    raise exception 'Devices write no records to "%".', p_table using errcode = '42501';
  end if;
  execute format(
    'select array_agg(id) from (select id from public.%I where id = any($1) order by id for no key update) held', p_table
  ) into known using p_ids;
  return coalesce(known, '{}');
end
$$;

-- Policies pass over what somebody may not change, without a word: a device would take it for done.
create function korvel.require_all(p_reached integer, p_ids uuid[]) returns void
language plpgsql immutable set search_path = '' as $$
begin
  if p_reached < cardinality(p_ids) then
    raise exception 'You may not change these records.' using errcode = '42501';
  end if;
end
$$;

grant execute on function korvel.hold_records, korvel.require_all to authenticated;
