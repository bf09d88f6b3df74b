-- Who works in a business reads its records: not somebody whose role the owner has switched off. They still see where they
-- work, and hear when it is on again.
create function korvel.employing_businesses() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct business_id from public.korvel_users
  where auth_user_id = (select auth.uid()) and status = 'active'
$$;
grant execute on function korvel.employing_businesses to authenticated;
alter policy "members read their business" on public.korvel_businesses
  using (id in (select korvel.employing_businesses()));
alter policy "members read their branches" on public.korvel_branches
  using (business_id in (select korvel.employing_businesses()));

create or replace function korvel.readable_businesses() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select distinct business_id from korvel.own_places()
$$;

-- The branches of which the caller reads any kind of records. Of a deleted record only its ids are left, and nothing says
-- any more of which kind it was.
create function korvel.known_branches() returns setof text
language sql stable security definer set search_path = '' as $$
  select own::text from korvel.own_branches() own
  union
  select branch.id::text
  from korvel.own_branches() own
  join public.korvel_branches home on home.id = own
  join public.korvel_businesses business on business.id = home.business_id
  join public.korvel_branches branch on branch.business_id = business.id
  where business.settings #> array['receiptProfile', 'workspaceMainVisibility', home.id::text, branch.id::text]
    @? '$.* ? (@ == true)'
$$;
grant execute on function korvel.known_branches to authenticated;
alter policy "members" on korvel.changes using (
  business_id in (select korvel.readable_businesses())
  and (branch_id is null or branch_id in (select korvel.known_branches()))
);
