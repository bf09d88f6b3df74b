-- PINs are kept under the id of whoever has them, an employee or a branch. Whoever may hire could employ somebody under the id
-- of a branch, and so choose the PIN by which its owner lets sales be voided.
create function korvel.keep_from_branches() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.korvel_branches where id = new.id) then
    raise exception 'A branch is no employee.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger keep_from_branches before insert or update of id on public.korvel_employees
  for each row execute function korvel.keep_from_branches();
