-- Whoever clocked in at a till whose battery had been empty, without a network, worked on a day of 2010, and was not paid for it.
-- The same clock says how long ago that was when the till sends it; where it was set right in between, the cloud only knows the
-- day on which it hears of it. Whoever pays the hours sees that the clock was wrong.
create function korvel.after_lost_clock(p_entry jsonb, p_sent_at timestamptz) returns jsonb
language sql stable set search_path = '' as $$
  select case when at < '2026-01-01' then jsonb_set(
    p_entry, '{changes}', p_entry -> 'changes' || jsonb_build_object(
      'at', case when p_sent_at < '2026-01-01' then now() - greatest(p_sent_at - at, '0') else now() end, 'is_doubtful', true
    )
  ) else p_entry end
  from (select (p_entry #>> '{changes,at}')::timestamptz as at) said
$$;
grant execute on function korvel.after_lost_clock to authenticated;

create or replace function public.korvel_record_attendance(
  p_business_id uuid, p_entries jsonb, p_sent_at timestamptz, p_epochs jsonb default '{}'
) returns void language plpgsql set search_path = '' as $$
declare
  added constant jsonb := (
    select jsonb_agg(korvel.after_lost_clock(entry, p_sent_at)) from jsonb_array_elements(p_entries) entry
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
