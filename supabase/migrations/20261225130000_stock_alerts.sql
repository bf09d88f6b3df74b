-- From which stock on the goods of a branch count as low. Where there is no alert, that is 10.

create table public.korvel_stock_alerts (
  -- Of the product, or of its variant.
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  mode text not null check (mode in ('fixed_quantity', 'percentage')),
  value numeric not null check (value >= 0 and (mode <> 'percentage' or value <= 100)),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

select korvel.share_with_members('korvel_stock_alerts');
select korvel.write_with_right('korvel_stock_alerts', '{insert,update,delete}', '{inventory.adjust}');
select korvel.sync_table('korvel_stock_alerts', '{inventory}');
