-- Every till of the branch reads what was ordered ahead, and tells the kitchen of all that is due. One order that somebody
-- wrote past the app, without its dishes or payments, kept all others from the kitchen.
create function korvel.require_whole_order() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null and not (
    jsonb_typeof(new.record -> 'lines') is not distinct from 'array' and korvel.is_list_of_records(new.record -> 'lines')
    and jsonb_typeof(new.record -> 'payments') is not distinct from 'array'
    and korvel.is_list_of_records(new.record -> 'payments')
    and not jsonb_path_exists(new.record, 'lax $.payments[*] ? (!(exists (@.amount ? (@.type() == "number"))))')
    and jsonb_typeof(new.record -> 'total') is not distinct from 'number'
    and coalesce(new.record ->> 'readyAt', '') ~ '^\d{4}-\d\d-\d\dT\d\d:\d\d'
  ) then
    raise exception 'This is no order.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger a_whole_record before insert or update on public.korvel_advance_orders
  for each row execute function korvel.require_whole_order();
