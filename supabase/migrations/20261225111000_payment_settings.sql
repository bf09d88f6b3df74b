-- How customers may pay at a branch, with the accounts and QR codes that they pay to: every till shows the same.
create table public.korvel_payment_settings (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  record jsonb not null,
  updated_at timestamptz not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
select korvel.share_with_members('korvel_payment_settings', '{insert,update}', 'sales');
-- Whoever puts another QR code there gets the customers' money.
select korvel.write_with_right('korvel_payment_settings', '{insert,update}', '{cash.manage,settings.manage}');
select korvel.sync_table('korvel_payment_settings', '{cash}');
