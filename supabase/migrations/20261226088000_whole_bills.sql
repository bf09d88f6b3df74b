-- Open bills and tickets stand in one list at every till and station of the branch: one whose dishes were written past the app
-- as something else than a list of them kept all others from being opened and paid.
create function korvel.require_whole_bill() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null and not (
    jsonb_typeof(new.record) is not distinct from 'object' and korvel.is_list_of_records(new.record -> 'lines')
    and coalesce(jsonb_typeof(new.record -> 'lineIds'), 'array') = 'array'
  ) then
    raise exception 'This is no order.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger a_whole_record before insert or update on public.korvel_operational_orders
  for each row execute function korvel.require_whole_bill();
create trigger a_whole_record before insert or update on public.korvel_preparation_tickets
  for each row execute function korvel.require_whole_bill();
