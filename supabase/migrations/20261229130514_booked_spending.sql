-- Whoever approves a hand-over, or buys goods, books what follows from that, and nothing else: other bills and expenses are for
-- those who manage them.
alter policy change on public.korvel_bills using (
  coalesce(branch_id, business_id) in (select korvel.may('bills.manage'))
);
update korvel.kinds set rights = rights || '{"change": ["bills.manage"]}' where table_name = 'korvel_bills';
create policy "right to insert" on public.korvel_bills as restrictive for insert to authenticated with check (
  branch_id in (select korvel.may('bills.manage'))
  or (paid_at is not null and metadata ->> 'category' = 'Remittance variance')
);

create policy "right to insert" on public.korvel_expenses as restrictive for insert to authenticated with check (
  branch_id in (select korvel.may('expenses.manage'))
  or record ->> 'categoryId' = 'purchases' and branch_id in (select korvel.may('purchase_orders.manage'))
  or record ->> 'categoryId' = 'remittance-variance' and branch_id in (select korvel.may('remittance.approve'))
);
