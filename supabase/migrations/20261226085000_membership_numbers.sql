-- Six digits cut a longer number short: after one that somebody made up, all new members had the same.
create or replace function korvel.number_membership() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  next bigint;
begin
  perform pg_advisory_xact_lock(hashtextextended('memberships of ' || new.business_id, 0));
  if exists (
    select from public.korvel_memberships other
    where other.business_id = new.business_id and other.membership_id = new.membership_id and other.id <> new.id
  ) then
    select max(substr(membership_id, 4)::bigint) + 1 into next
    from public.korvel_memberships where business_id = new.business_id and membership_id ~ '^PM-\d{1,17}$';
    new.membership_id := 'PM-' || lpad(next::text, greatest(6, length(next::text)), '0');
  end if;
  return new;
end
$$;
