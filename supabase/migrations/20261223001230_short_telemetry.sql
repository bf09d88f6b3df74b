-- Every pull of every device leaves a line here. A month of them is enough to see what is slow; more would fill the project.
create index sync_telemetry_age on korvel.sync_telemetry (business_id, received_at);

create or replace function public.business_module_record_sync_telemetry(p_events jsonb) returns void
language sql security definer set search_path = '' as $$
  delete from korvel.sync_telemetry
  where business_id in (select korvel.readable_businesses()) and received_at < now() - interval '30 days';
  insert into korvel.sync_telemetry (event_id, auth_user_id, business_id, event)
  select event ->> 'eventId', auth.uid(), business.id, event
  from jsonb_array_elements(p_events) event
  join korvel.readable_businesses() business(id) on business.id::text = event ->> 'businessId'
  where event ->> 'eventId' is not null
  on conflict do nothing
$$;
