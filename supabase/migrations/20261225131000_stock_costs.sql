-- What goods have cost on average, and how a branch works that out.

create table public.korvel_inventory_policies (
  -- Of the branch: it has one.
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  negative_stock_rule text not null check (negative_stock_rule in ('block', 'allow_with_manager_override', 'allow')),
  costing_method text not null check (costing_method in ('weighted_average', 'standard', 'last_cost')),
  currency text not null default 'PHP',
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
select korvel.share_with_members('korvel_inventory_policies');
select korvel.write_with_right('korvel_inventory_policies', '{insert,update,delete}', '{inventory.manage}');
select korvel.sync_table('korvel_inventory_policies', '{inventory}');

create table public.korvel_inventory_costs (
  -- Of the product, or of its variant.
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  average_unit_cost numeric not null check (average_unit_cost >= 0),
  costing_method text not null,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
select korvel.share_with_members('korvel_inventory_costs');
-- Whoever takes a delivery in tells what it cost.
select korvel.write_with_right(
  'korvel_inventory_costs', '{insert,update,delete}', '{inventory.adjust,purchase_orders.manage,purchase_orders.create}'
);
select korvel.sync_table('korvel_inventory_costs', '{inventory}');
