-- Whoever loses their place in a business hears of it, and why: a device must not go on selling for them.
create policy "everyone reads their own memberships" on public.korvel_users for select to authenticated
  using (auth_user_id = (select auth.uid()));
select korvel.announce_rows('korvel_users');
