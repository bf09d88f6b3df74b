-- The hosted service tells everybody who asks that a row of an announced table was deleted, and its key: it has no policy
-- to hold a deleted row against. So the key of such a table says nothing: it is random, and stands beside the one that the
-- records are known by.
alter table public.business_module_sync_heads
  drop constraint business_module_sync_heads_pkey,
  add column id uuid not null default gen_random_uuid() primary key,
  add unique (business_id, module_key, scope_key, dataset);
alter table public.korvel_role_permission_overrides
  drop constraint korvel_role_permission_overrides_pkey,
  add column id uuid not null default gen_random_uuid() primary key,
  add unique (business_id, branch_id, role_id);
alter table public.korvel_feature_monitor_snapshots
  drop constraint korvel_feature_monitor_snapshots_pkey,
  add column id uuid not null default gen_random_uuid() primary key,
  add unique (business_id, branch_id, feature_key);
alter table public.korvel_cashbox_snapshots
  drop constraint korvel_cashbox_snapshots_pkey,
  add column id uuid not null default gen_random_uuid() primary key,
  add unique (business_id, branch_id, pos_unit_id, shift_id);
