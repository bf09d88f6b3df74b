-- Who brings orders to customers, what each of them carries, and where they were last seen on their way: no path is kept, and nothing
-- while nobody waits for them.
select korvel.record_table(name, 'sales', '{
  "read": ["pos.use", "transactions.view", "reports.view"], "add": ["pos.use"], "change": ["pos.use"], "remove": []
}', 'sales') from unnest('{korvel_riders,korvel_deliveries,korvel_rider_places}'::text[]) name;
alter table public.korvel_riders alter column branch_id set not null;
alter table public.korvel_deliveries alter column branch_id set not null;
alter table public.korvel_rider_places alter column branch_id set not null;
update korvel.kinds set survives_reset = true where table_name = 'korvel_riders';
