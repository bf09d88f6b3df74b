-- Who voids a sale of another till pays it back from the drawer at hand, and the cash was missing there while the one that had
-- sold had too much: a cashier was short who had done nothing wrong. Now the device moves it from one drawer to the other.
-- Cashiers enter no money that was paid out; this much, the cloud can see for itself, of the one drawer and of the other.
create function korvel.is_voided_cash(
  p_branch_id uuid, p_source_type text, p_source_id text, p_amount numeric, p_pos_unit_id text, p_comes_in boolean
) returns boolean language sql stable security definer set search_path = '' as $$
  select p_source_type = 'other' and p_source_id like 'void:%' and exists (
    select from public.korvel_transactions sale
    where sale.business_id = (select business_id from public.korvel_branches where id = p_branch_id)
      and sale.branch_id = p_branch_id and sale.local_id = substr(p_source_id, 6) and sale.status = 'voided'
      and (sale.pos_unit_id = p_pos_unit_id) = p_comes_in
      and p_amount <= (
        select sum((payment ->> 'amount')::numeric) from jsonb_array_elements(sale.payment_details) payment
        where payment ->> 'method' = 'cash'
      )
  )
$$;
grant execute on function korvel.is_voided_cash to authenticated;

drop policy "right to insert" on public.korvel_drawer_deductions;
create policy "right to insert" on public.korvel_drawer_deductions as restrictive for insert to authenticated with check (
  branch_id in (select korvel.branches_with_right(
    '{cash.manage,expenses.manage,bills.manage,purchase_orders.manage}', '{owner,super_admin,branch_sales_manager}'
  )) or korvel.is_voided_cash(branch_id, source_type, source_id, amount, pos_unit_id, false)
);
drop policy "right to enter cash" on public.korvel_drawer_collections;
create policy "right to enter cash" on public.korvel_drawer_collections as restrictive for insert to authenticated with check (
  source_type = 'credit_payment'
  or branch_id in (select korvel.branches_with_right('{cash.manage}', '{owner,super_admin,branch_sales_manager}'))
  or korvel.is_voided_cash(branch_id, source_type, source_id, amount, pos_unit_id, true)
);
-- Each drawer pays a void once.
create unique index korvel_voided_cash_out on public.korvel_drawer_deductions (branch_id, source_id, pos_unit_id)
  where source_id like 'void:%';
