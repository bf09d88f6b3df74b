-- An upload of hours read those of all years, to see whether the new ones were there already.
create or replace function public.korvel_record_attendance(
  p_business_id uuid, p_entries jsonb, p_sent_at timestamptz, p_epochs jsonb default '{}'
) returns void language plpgsql set search_path = '' as $$
declare
  added constant jsonb := (
    select jsonb_agg(entry) from jsonb_array_elements(p_entries) entry
    -- "offset" keeps it a question for each entry: joined, all hours that were ever worked are read.
    where not exists (select from public.korvel_attendance_entries where id = (entry ->> 'id')::uuid offset 0)
  );
begin
  if added is null then
    return;
  end if;
  perform set_config(
    'korvel.clock_of_sender', case when abs(extract(epoch from now() - p_sent_at)) > 120 then 'wrong' else '' end, true
  );
  perform public.korvel_write_records(p_business_id, 'korvel_attendance_entries', added, p_epochs);
end
$$;
