-- Rights that came after the app's own table, each with the first table that asks for it. `cloud/roleRights.ts` leaves them alone.
alter table korvel.role_rights add declared boolean not null default false;

-- Beside those who may do everything, these roles have it where the owner has not changed them. The app says the same with
-- `declareRight`.
create function korvel.declare_right(p_right text, p_roles text[]) returns void language sql set search_path = '' as $$
  insert into korvel.role_rights (role_id, right_key, declared)
  select distinct unnest(p_roles || '{owner,super_admin,quick_pin}'), p_right, true
$$;
