-- A gym's door. Two of them freeze, resume and renew apart from each other: what each has done stays.
select korvel.grow('korvel_fitness_entitlements', '{"changes": "change"}');

-- Who is deleted takes along what they had, and when they came.
update korvel.kinds set rights = rights || '{"remove": ["customers.delete"]}' where table_name = 'korvel_fitness_entitlements';
create policy remove on public.korvel_fitness_entitlements for delete to authenticated
using (coalesce(branch_id, business_id) in (select korvel.may('customers.delete')));
grant delete on public.korvel_fitness_entitlements to authenticated;

select korvel.record_table('korvel_gym_visits', 'fitness', '{
  "read": ["pos.use", "customers.manage", "dashboard.view", "reports.view"],
  "add": ["pos.use", "customers.manage"], "change": [], "remove": ["customers.delete"]
}', 'sales');
alter table public.korvel_gym_visits alter column branch_id set not null;
