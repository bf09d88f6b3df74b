-- What a branch had before a reset must not come back with a device that was away, or whose upload was under way. So an
-- upload says in which epoch its change was made, and an earlier one is refused with the code KE001.

create function korvel.reset_lock(p_branch_id uuid) returns bigint language sql immutable set search_path = '' as $$
  select hashtextextended('reset of ' || p_branch_id, 0)
$$;

-- Called by whatever takes in records of a branch, before it writes. Null: a record of the whole business, which no
-- reset removes, or a write of the cloud itself.
create function korvel.require_epoch(p_business_id uuid, p_branch_id uuid, p_epoch bigint) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if p_branch_id is null or p_epoch is null then
    return;
  end if;
  -- A reset waits for the uploads that are under way, and those that come after wait for the reset.
  perform pg_advisory_xact_lock_shared(korvel.reset_lock(p_branch_id));
  if exists (
    select from korvel.branch_reset_epochs
    where business_id = p_business_id and branch_id = p_branch_id and reset_epoch > p_epoch
  ) then
    raise exception 'The records of this branch were reset after this change.' using errcode = 'KE001';
  end if;
end
$$;
grant execute on function korvel.require_epoch to authenticated;

-- A reset raises the epoch first and deletes then: from here on nothing earlier is written.
create function korvel.hold_uploads() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(korvel.reset_lock(new.branch_id));
  return new;
end
$$;
create trigger hold_uploads before insert or update on korvel.branch_reset_epochs
  for each row execute function korvel.hold_uploads();
