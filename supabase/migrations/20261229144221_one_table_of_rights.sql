-- Who may do what, the rights of roles say. A second list of the same, which nothing ever asked, is gone.
delete from korvel.kinds where table_name = 'korvel_capability_grants';
delete from korvel.changes where table_name = 'korvel_capability_grants';
delete from korvel.synced_tables where table_name = 'korvel_capability_grants';
drop table public.korvel_capability_grants;
