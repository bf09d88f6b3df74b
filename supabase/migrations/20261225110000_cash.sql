-- The cash of a drawer is what its records say: floats, sales, cash in and out, less what was handed over. Devices send
-- those records; no total is kept that two of them could disagree about.

create table public.korvel_cash_shifts (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  pos_unit_id text not null,
  date date not null,
  opening_balance numeric not null default 0,
  opened_at timestamptz not null,
  cashier_name text,
  user_id text,
  device_id text,
  status text not null check (status in ('open', 'remitted')),
  remittance_id uuid,
  remitted_at timestamptz,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_drawer_deductions (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  pos_unit_id text,
  shift_id uuid,
  source_type text not null,
  source_id text,
  label text not null,
  payment_method text not null,
  affects_cash_drawer boolean,
  amount numeric not null,
  notes text,
  created_by text,
  created_at timestamptz not null,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_drawer_collections (like public.korvel_drawer_deductions including all);
alter table public.korvel_drawer_collections
  drop column affects_cash_drawer,
  add foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade;

select korvel.share_with_members('korvel_cash_shifts', '{insert,update}', 'remittance');
select korvel.share_with_members('korvel_drawer_deductions', '{insert,delete}', 'remittance');
select korvel.share_with_members('korvel_drawer_collections', '{insert,delete}', 'remittance');
select korvel.write_with_right(
  table_name, writes, '{pos.use,cash.manage,remittance.submit,expenses.manage,bills.manage,credit.manage,purchase_orders.manage}',
  '{owner,super_admin,branch_sales_manager,cashier,customer_service}'
) from (values
  ('korvel_cash_shifts', '{insert,update}'::text[]),
  ('korvel_drawer_deductions', '{insert,delete}'),
  ('korvel_drawer_collections', '{insert,delete}'),
  ('korvel_cashbox_snapshots', '{insert,update}')
) cash(table_name, writes);

-- A hand-over is one record, as its device wrote it. Nobody has read its columns yet.
alter table public.korvel_remittances
  drop column local_id, drop column shift, drop column payment_breakdown, drop column covered_transactions,
  drop column covered_transaction_cash_total, drop column expected_cash, drop column counted_cash,
  drop column actual_remittance, drop column difference, drop column opening_float, drop column verified_cash_ins,
  drop column verified_cash_outs,
  add column record jsonb not null default '{}',
  -- The sales whose cash it took, in order.
  add column receipts text[] not null default '{}';
create index korvel_remittances_by_receipt on public.korvel_remittances using gin (receipts);
create index korvel_remittances_newest on public.korvel_remittances (business_id, branch_id, created_at desc);

create policy "members insert" on public.korvel_remittances for insert to authenticated
  with check (
    business_id in (select korvel.writable_businesses()) and branch_id in (select korvel.own_branches())
  );
create policy "members update" on public.korvel_remittances for update to authenticated
  using (business_id in (select korvel.writable_businesses()) and branch_id in (select korvel.own_branches()));
select korvel.grant_by_policies('public.korvel_remittances');
select korvel.write_with_right(
  'korvel_remittances', '{insert}', '{remittance.submit,cash.manage,remittance.approve}',
  '{owner,super_admin,branch_sales_manager,cashier}'
);
-- A cashier changes nothing once it is handed over. Payroll notes that a shortage was paid.
select korvel.write_with_right(
  'korvel_remittances', '{update}', '{remittance.approve,payroll.edit,payroll.manage}',
  '{owner,super_admin,branch_sales_manager}'
);

create function korvel.decision_of(p_record jsonb) returns jsonb language sql immutable set search_path = '' as $$
  select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(p_record)
  where key in (
    'reviewDecision', 'approvedAt', 'approvedBy', 'rejectedAt', 'rejectedBy', 'rejectionReason', 'varianceItems',
    'payrollDeductionScheduleId', 'payrollDeductionEmployeeId', 'payrollDeductionDescription'
  )
$$;

-- Only who may decide does, and the first decision holds, whichever device it came from. Two devices that were apart may
-- hand over the same receipts: the later one is a duplicate, and where only some are the same, the owner has to look.
create function korvel.guard_remittance() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  final constant text[] := '{approved,rejected,voided_duplicate}';
  earlier public.korvel_remittances;
begin
  if tg_op = 'UPDATE' and old.status = any(final) then
    new.status := old.status;
    new.record := (
      select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(new.record)
      where not korvel.decision_of(new.record) ? key
    ) || korvel.decision_of(old.record);
    return new;
  end if;
  if auth.uid() is not null and new.status is distinct from (case tg_op when 'UPDATE' then old.status end)
    and new.status not in ('draft', 'pending_owner_approval')
    and new.branch_id not in (
      select korvel.branches_with_right('{remittance.approve}', '{owner,super_admin,branch_sales_manager}')
    )
  then
    raise exception 'Only the owner decides about a remittance.' using errcode = '42501';
  end if;
  if tg_op = 'UPDATE' then
    return new;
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
  if earlier.receipts = new.receipts then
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
create trigger guard_remittance before insert or update on public.korvel_remittances
  for each row execute function korvel.guard_remittance();

-- What owners watch from afar: a drawer is closed with its hand-over, whatever its till still had to say of it.
create function korvel.close_drawers() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  till constant text := new.record #>> '{shift,posUnitId}';
begin
  update public.korvel_cashbox_snapshots drawer set
    shift_status = 'remitted', closed_by_remittance_id = new.id, updated_at = now(),
    remitted_at = (new.record ->> 'remittedAt')::timestamptz,
    expected_cash = case when till is null then expected_cash else (new.record ->> 'expectedCash')::numeric end,
    counted_cash = case when till is null then expected_cash else (new.record ->> 'actualRemittance')::numeric end,
    variance = case when till is null then 0 else (new.record ->> 'difference')::numeric end
  where business_id = new.business_id and branch_id = new.branch_id and shift_status = 'open'
    and (till is null or pos_unit_id = till) and opened_at <= (new.record ->> 'remittedAt')::timestamptz;
  return null;
end
$$;
create trigger close_drawers after insert on public.korvel_remittances
  for each row when (new.status = 'pending_owner_approval') execute function korvel.close_drawers();

select korvel.sync_table('korvel_cash_shifts', '{cash}');
select korvel.sync_table('korvel_drawer_deductions', '{cash}');
select korvel.sync_table('korvel_drawer_collections', '{cash}');
select korvel.sync_table('korvel_remittances', '{cash}');
