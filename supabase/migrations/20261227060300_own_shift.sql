-- Late and half-day follow from the shift: whoever looks after the staff could begin later by changing their own.
create function korvel.keep_own_shift() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if pg_trigger_depth() = 1 and korvel.is_own_employee(old.id) and old.business_id not in (select korvel.owned_businesses())
  then
    raise exception 'Somebody else has to change your own shift.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger keep_own_shift before update of shift_start, shift_end, working_weekdays on public.korvel_employees
  for each row when (
    (old.shift_start, old.shift_end, old.working_weekdays)
      is distinct from (new.shift_start, new.shift_end, new.working_weekdays)
  ) execute function korvel.keep_own_shift();
