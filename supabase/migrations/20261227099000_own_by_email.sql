-- A file may have no account yet, and only an e-mail. Without it, it would be nobody's, and whoever signs in by that could set
-- their own pay past the app.
create function korvel.keep_own_email() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if pg_trigger_depth() = 1 and korvel.is_own_employee(old.id) and old.business_id not in (select korvel.owned_businesses())
  then
    raise exception 'Only somebody else can part you from your own record.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger keep_own_email before update of email on public.korvel_employees
  for each row when (
    old.user_account_id is null and lower(btrim(old.email)) is distinct from lower(btrim(new.email))
  ) execute function korvel.keep_own_email();

grant execute on function korvel.uuid_or_null to authenticated;
alter policy "nobody's own is changed" on public.korvel_hr_records using (
  business_id in (select korvel.owned_businesses())
  or not korvel.is_own_employee(korvel.uuid_or_null(record ->> 'employeeId'))
);
