-- Whoever deletes a bill says which payments they knew. What others have paid of it stays, also where it came out of no drawer: a bank
-- transfer that was heard of before the deletion stood in no report.
do $$
declare
  writer constant regproc := 'public.korvel_write_records';
  before constant text := pg_get_functiondef(writer);
  place constant text := '  if removed <> ''{}'' then';
begin
  if strpos(before, place) = 0 then
    raise exception '% has changed.', writer;
  end if;
  execute replace(before, place, place || '
    perform set_config(''korvel.removals'', p_records::text, true);');
end
$$;

-- What they knew to be paid is in its drawer again, and the rest has left: such a bill is there again with that, whichever device is
-- heard first.
create function korvel.keep_paid() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  insert into public.korvel_bills
  select kept.* from former
  left join jsonb_to_recordset(nullif(current_setting('korvel.removals', true), '')::jsonb) removal (id uuid, heard jsonb)
    on removal.id = former.id
  cross join lateral (
    select jsonb_agg(entry order by place) as entries, bool_or(entry ->> 'kind' = 'payment') as is_paid
    from jsonb_array_elements(former.metadata -> 'entries') with ordinality list(entry, place)
    where entry ->> 'kind' <> 'payment' or coalesce(not removal.heard ? (entry ->> 'id'), exists (
      -- Earlier apps don't say so: what they knew is in its drawer again.
      select from public.korvel_drawer_deductions paid
      where paid.business_id = former.business_id
        and paid.id = korvel.named_uuid('paid out', 'bill', former.id::text, entry ->> 'id')
    ))
  ) standing
  cross join lateral jsonb_populate_record(former::public.korvel_bills, jsonb_build_object(
    'status', 'unpaid', 'metadata', former.metadata || jsonb_build_object('entries', standing.entries)
  )) kept
  where standing.is_paid;
  return null;
end
$$;
-- After `sync_delete`, so that devices hear last that it is there. A branch that is emptied, or a business that ends, loses all.
create trigger told_of_payments after delete on public.korvel_bills referencing old table as former
  for each statement when (current_user = 'authenticated') execute function korvel.keep_paid();
