-- Who asked for a time, and for what, is as private as the visit: a doctor reads it of their own patients alone.
alter table public.korvel_visit_requests add patient_id uuid;
create trigger note_patient before insert or update on public.korvel_visit_requests
  for each row execute function korvel.note_patient();
update public.korvel_visit_requests set patient_id = korvel.uuid_or_null(record ->> 'patientId');
create index on public.korvel_visit_requests (business_id, patient_id);
select korvel.of_patient('korvel_visit_requests', 'patient_id');
