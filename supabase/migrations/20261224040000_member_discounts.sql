-- The discount that a branch has set up for its members, and for whoever the cashier gives it to.

create table public.korvel_member_discount_policies (
  -- The newest of a branch holds: two devices that were apart may each have made one.
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  name text not null check (char_length(name) between 1 and 60),
  enabled boolean not null default false,
  minimum_subtotal numeric not null default 1000 check (minimum_subtotal >= 0),
  percentage numeric not null default 10 check (percentage between 0 and 100),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

select korvel.share_with_members('korvel_member_discount_policies');
-- It is saved at the counter.
select korvel.write_with_right(
  'korvel_member_discount_policies', '{insert,update,delete}', '{pos.use,settings.manage}',
  '{owner,super_admin,branch_sales_manager,cashier,customer_service}'
);
select korvel.sync_table('korvel_member_discount_policies', '{loyalty}');
