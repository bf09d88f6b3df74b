-- A cashier who took back what somebody had put into the drawer could keep it: that is for those who manage the cash, and
-- for those who may delete the expense or bill that it belongs to.
drop policy "right to delete" on public.korvel_drawer_deductions;
drop policy "right to delete" on public.korvel_drawer_collections;
select korvel.write_with_right(
  table_name, '{delete}', '{cash.manage,expenses.delete,bills.delete,purchase_orders.delete,credit.edit}'
) from unnest('{korvel_drawer_deductions,korvel_drawer_collections}'::text[]) table_name;
