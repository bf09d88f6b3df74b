-- A shop that hands over for the first time after a year has more receipts than one record can carry: what is beyond the
-- first of them stands beside it.
create table public.korvel_remittance_parts (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  remittance_id uuid not null,
  record jsonb not null,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index korvel_remittance_parts_of on public.korvel_remittance_parts (remittance_id);
select korvel.share_with_members('korvel_remittance_parts', '{insert}', 'remittance');
select korvel.write_with_right(
  'korvel_remittance_parts', '{insert}', '{remittance.submit,cash.manage,remittance.approve}',
  '{owner,super_admin,branch_sales_manager,cashier}'
);
select korvel.sync_table('korvel_remittance_parts', '{cash}');

-- Whoever enters money that was paid out makes the drawer owe less: that is no cashier's word. What customers pay on their
-- utang, cashiers take in.
alter table public.korvel_drawer_deductions add check (amount >= 0);
alter table public.korvel_drawer_collections add check (amount >= 0);
drop policy "right to insert" on public.korvel_drawer_deductions;
select korvel.write_with_right(
  'korvel_drawer_deductions', '{insert}', '{cash.manage,expenses.manage,bills.manage,purchase_orders.manage}'
);
create policy "right to enter cash" on public.korvel_drawer_collections as restrictive for insert to authenticated with check (
  source_type = 'credit_payment'
  or branch_id in (select korvel.branches_with_right('{cash.manage}', '{owner,super_admin,branch_sales_manager}'))
);

-- A cashier opens and closes a drawer, and says nothing of what lay in it before.
create function korvel.guard_float() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null and new.opening_balance is distinct from (case tg_op when 'UPDATE' then old.opening_balance else 0 end)
    and new.branch_id not in (
      select korvel.branches_with_right('{cash.manage}', '{owner,super_admin,branch_sales_manager}')
    )
  then
    raise exception 'You may not change the float of a drawer.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger guard_float before insert or update on public.korvel_cash_shifts
  for each row execute function korvel.guard_float();

-- Once it is handed over, nobody changes what was counted: the owner adds the decision, and payroll that a shortage was
-- paid. And whoever hands over does not bring the decision along.
create or replace function korvel.guard_remittance() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  final constant text[] := '{approved,rejected,voided_duplicate}';
  decides constant boolean := auth.uid() is null or new.branch_id in (
    select korvel.branches_with_right('{remittance.approve}', '{owner,super_admin,branch_sales_manager}')
  );
  earlier public.korvel_remittances;
begin
  if tg_op = 'UPDATE' and auth.uid() is not null then
    new.record := old.record || (
      select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(new.record) where key like 'payrollDeductionPa%'
    ) || case when decides and old.status <> all(final) then korvel.decision_of(new.record) else '{}' end;
    new.receipts := old.receipts;
    new.branch_id := old.branch_id;
    new.business_date := old.business_date;
    new.created_at := old.created_at;
  end if;
  if tg_op = 'UPDATE' and old.status = any(final) then
    new.status := old.status;
    return new;
  end if;
  if not decides and new.status is distinct from (case tg_op when 'UPDATE' then old.status end)
    and new.status not in ('draft', 'pending_owner_approval')
  then
    raise exception 'Only the owner decides about a remittance.' using errcode = '42501';
  end if;
  if tg_op = 'UPDATE' then
    return new;
  end if;

  if not decides then
    new.record := new.record - array(
      select key from jsonb_object_keys(korvel.decision_of(new.record)) key where key <> 'varianceItems'
    );
  end if;
  new.receipts := array(
    select receipt ->> 'transactionId'
    from jsonb_path_query(new.record, 'lax $.coveredTransactions[*] ? (@.cashAmount > 0)') receipt order by 1
  );
  perform pg_advisory_xact_lock(hashtextextended('remittances of ' || new.branch_id, 0));
  select * into earlier from public.korvel_remittances
  where business_id = new.business_id and branch_id = new.branch_id and receipts && new.receipts
    and status not in ('draft', 'rejected', 'needs_correction', 'voided_duplicate')
  order by created_at limit 1;
  if earlier.receipts = new.receipts and (
    not new.record ? 'partIds'
    or earlier.record -> 'coveredTransactionCashTotal' = new.record -> 'coveredTransactionCashTotal'
  ) then
    new.status := 'voided_duplicate';
    new.record := new.record || jsonb_build_object(
      'duplicateOfId', earlier.id, 'duplicateCorrectionReason',
      'Automatically corrected: these cash receipts were already covered by the earlier remittance.'
    );
  elsif earlier.id is not null and new.status = 'pending_owner_approval' then
    new.status := 'needs_review';
    new.record := new.record || jsonb_build_object(
      'duplicateCorrectionReason', 'Some of these receipts are in an earlier remittance as well.'
    );
  end if;
  return new;
end
$$;
