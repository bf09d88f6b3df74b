-- Open devices hear of a reset with the branch's own row, and clear what they hold of it at once.
create function korvel.announce_reset() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_branches set updated_at = now() where id = new.branch_id;
  return null;
end
$$;
create trigger announce_reset after insert or update on korvel.branch_reset_epochs
  for each row execute function korvel.announce_reset();
