-- What a branch spends, and what it has to pay.

select korvel.record_table('korvel_expenses', 'expenses', '{
  "read": ["expenses.manage", "purchase_orders.manage", "remittance.approve", "reports.view"],
  "add": ["expenses.manage", "purchase_orders.manage", "remittance.approve"],
  "change": ["expenses.manage", "purchase_orders.manage", "remittance.approve"], "remove": ["expenses.delete"]
}', 'expenses');
-- An expense is never changed: two devices that book the same order apart from each other have booked it once.
create trigger keep_first before update on public.korvel_expenses
  for each row when (old is distinct from new) execute function korvel.keep_first();

-- Bills are pulled like everything else. Whoever approves a hand-over books the bills that were paid with its missing cash.
alter policy read on public.korvel_bills using (
  coalesce(branch_id, business_id) in (select korvel.may_read('bills', 'bills.manage', 'remittance.approve', 'reports.view'))
);
alter policy add on public.korvel_bills with check (
  coalesce(branch_id, business_id) in (select korvel.may('bills.manage', 'remittance.approve'))
);
alter policy change on public.korvel_bills using (
  coalesce(branch_id, business_id) in (select korvel.may('bills.manage', 'remittance.approve'))
);
update korvel.kinds set dataset = 'bills', rights = '{
  "read": ["bills.manage", "remittance.approve", "reports.view"],
  "add": ["bills.manage", "remittance.approve"], "change": ["bills.manage", "remittance.approve"], "remove": ["bills.delete"]
}' where table_name = 'korvel_bills';
select korvel.sync_table('korvel_bills', '{bills}', p_local_id_column => 'local_id');

-- A bill that two devices have paid apart from each other took its money out of a drawer once: the first one holds.
create policy change on public.korvel_drawer_deductions for update to authenticated using (
  branch_id in (select korvel.may('cash.manage', 'expenses.manage', 'bills.manage', 'purchase_orders.manage'))
);
grant update on public.korvel_drawer_deductions to authenticated;
create trigger keep_first before update on public.korvel_drawer_deductions
  for each row when (old is distinct from new) execute function korvel.keep_first();
update korvel.kinds set rights = rights || '{
  "change": ["cash.manage", "expenses.manage", "bills.manage", "purchase_orders.manage"]
}' where table_name = 'korvel_drawer_deductions';
