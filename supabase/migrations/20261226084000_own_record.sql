-- Who is who at work decides whose pay it is: whoever does payroll could take their name off their own record, and then set
-- what it is paid.
create function korvel.keep_own_record() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if pg_trigger_depth() = 1 and old.user_account_id = auth.uid()::text
    and old.business_id not in (select korvel.owned_businesses())
  then
    raise exception 'Only somebody else can part you from your own record.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger keep_own_record before update of id, user_account_id on public.korvel_employees
  for each row when ((old.id, old.user_account_id) is distinct from (new.id, new.user_account_id))
  execute function korvel.keep_own_record();
