-- A file may have no account yet, and only an e-mail: whoever signs in by that could set their own pay past the app.
create or replace function korvel.is_own_employee(p_employee uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.korvel_employees where id = p_employee and (
      user_account_id = (select auth.uid())::text
      or lower(btrim(email)) = nullif(lower((select auth.email())), '')
    )
  ) or exists (
    select from public.korvel_tills where auth_user_id = (select auth.uid()) and employee_id = p_employee
  )
$$;

create or replace function korvel.keep_own_shift() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if pg_trigger_depth() = 1 and korvel.is_own_employee(old.id) and old.business_id not in (select korvel.owned_businesses())
  then
    raise exception 'Somebody else has to change your own shift.' using errcode = '42501';
  end if;
  return new;
end
$$;

-- Without it they would be nobody's.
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
