-- What an owner follows from another device. The records behind each table are the business of the service
-- that writes them; here stand the tables that the owner's device listens to.

create table public.korvel_monitoring_events (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  event_key text not null,
  event_type text not null,
  module text,
  action text,
  summary text,
  entity_type text,
  entity_id text,
  related_route text,
  actor jsonb,
  payload jsonb,
  outcome text,
  priority text,
  device_id text,
  created_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, branch_id, event_key)
);
create index korvel_monitoring_events_newest on public.korvel_monitoring_events (
  business_id, branch_id, created_at desc, id desc
);
select korvel.share_with_members('korvel_monitoring_events', '{insert,update}', 'timeline');
-- The trail stays as it was first told: an upload that is repeated changes nothing.
create function korvel.keep_as_written() returns trigger language plpgsql set search_path = '' as $$
begin
  return old;
end
$$;
create trigger keep_as_written before update on public.korvel_monitoring_events
  for each row execute function korvel.keep_as_written();
-- Only what the sample data wrote goes away with it.
grant delete on public.korvel_monitoring_events to authenticated;
create policy "members remove samples" on public.korvel_monitoring_events for delete to authenticated
  using (business_id in (select korvel.writable_businesses()) and event_key like 'korvel-demo:%');

create table public.korvel_feature_monitor_snapshots (
  business_id uuid not null,
  branch_id uuid not null,
  feature_key text not null,
  payload jsonb not null,
  source_updated_at timestamptz,
  device_id text,
  updated_at timestamptz not null default now(),
  primary key (business_id, branch_id, feature_key),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
select korvel.share_with_members('korvel_feature_monitor_snapshots', '{}', 'dashboard');

create function public.korvel_upsert_feature_monitor_snapshots(
  p_business_id uuid, p_branch_id uuid, p_device_id text, p_features jsonb
) returns void language plpgsql security definer set search_path = '' as $$
begin
  if (
    p_business_id in (select korvel.writable_businesses()) and p_branch_id in (select korvel.own_branches())
  ) is not true then
    raise exception 'You may not report for this branch.' using errcode = '42501';
  end if;
  insert into public.korvel_feature_monitor_snapshots as stored (
    business_id, branch_id, feature_key, payload, source_updated_at, device_id
  )
  select distinct on (feature ->> 'featureKey')
    p_business_id, p_branch_id, feature ->> 'featureKey', feature -> 'payload',
    least((feature ->> 'sourceUpdatedAt')::timestamptz, now()), p_device_id
  from jsonb_array_elements(p_features) feature
  where feature ->> 'featureKey' is not null and feature -> 'payload' is not null
  on conflict (business_id, branch_id, feature_key) do update set
    payload = excluded.payload, source_updated_at = excluded.source_updated_at,
    device_id = excluded.device_id, updated_at = now()
  -- A device that was offline for a day does not put yesterday's figures over today's of another.
  where stored.device_id is not distinct from excluded.device_id
    or coalesce(excluded.source_updated_at >= stored.source_updated_at, true);
end
$$;

create table public.korvel_transactions (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  local_id text,
  receipt_number text,
  customer_id text,
  status text not null default 'completed',
  subtotal numeric not null default 0,
  discount_total numeric not null default 0,
  tax_total numeric not null default 0,
  total numeric not null default 0,
  payment_method text,
  payment_details jsonb,
  items jsonb not null default '[]',
  operational_order_id text,
  pos_unit_id text,
  shift_id text,
  device_id text,
  record_payload jsonb,
  sync_status text not null default 'synced',
  idempotency_key text,
  created_by uuid,
  completed_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, branch_id, local_id),
  unique (business_id, idempotency_key)
);
create index korvel_transactions_newest on public.korvel_transactions (business_id, branch_id, completed_at desc);
select korvel.share_with_members('korvel_transactions', '{}', 'sales');

create table public.korvel_cashbox_snapshots (
  business_id uuid not null,
  branch_id uuid not null,
  pos_unit_id text not null,
  shift_id text not null,
  business_date date not null,
  opening_balance numeric not null default 0,
  cash_sales numeric not null default 0,
  expected_cash numeric,
  actual_cash numeric,
  counted_cash numeric,
  variance numeric,
  transaction_count integer not null default 0,
  shift_status text not null default 'open',
  remitted_at timestamptz,
  closed_by_remittance_id text,
  opened_after_remittance_id text,
  cashier_user_id uuid,
  cashier_name text,
  device_id text,
  opened_at timestamptz,
  last_synced_at timestamptz,
  updated_at timestamptz not null default now(),
  primary key (business_id, branch_id, pos_unit_id, shift_id),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
select korvel.share_with_members('korvel_cashbox_snapshots', '{insert,update}', 'remittance');

create table public.korvel_remittances (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  local_id text not null,
  business_date date,
  shift jsonb,
  payment_breakdown jsonb,
  covered_transactions jsonb not null default '[]',
  covered_transaction_cash_total numeric,
  expected_cash numeric,
  counted_cash numeric,
  actual_remittance numeric,
  difference numeric,
  opening_float numeric,
  verified_cash_ins numeric,
  verified_cash_outs numeric,
  status text not null,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, branch_id, local_id)
);
select korvel.share_with_members('korvel_remittances', '{}', 'remittance');

create table public.korvel_bills (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  local_id text,
  name text not null,
  amount numeric not null default 0,
  due_date date,
  cadence text,
  status text,
  paid_at timestamptz,
  notes text,
  metadata jsonb not null default '{}',
  sync_status text not null default 'synced',
  idempotency_key text,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, branch_id, local_id)
);
select korvel.share_with_members('korvel_bills', p_kind => 'bills');

create table public.korvel_notifications (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid,
  local_id text,
  title text not null,
  body text,
  metadata jsonb not null default '{}',
  status text not null default 'unread' check (status in ('unread', 'read', 'archived')),
  read_at timestamptz,
  created_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index korvel_notifications_newest on public.korvel_notifications (business_id, branch_id, created_at desc);
select korvel.share_with_members('korvel_notifications', '{update}');

create table public.korvel_inventory (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  local_id text not null,
  product_id uuid,
  variant_id uuid,
  current_stock numeric not null default 0,
  current_meters numeric not null default 0,
  unit text,
  low_stock_threshold numeric,
  low_stock_alert_mode text,
  low_stock_alert_value numeric,
  expiry_date date,
  status text,
  last_movement_at timestamptz,
  recomputed_at timestamptz,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, branch_id, local_id)
);
select korvel.share_with_members('korvel_inventory', '{insert,update}', 'inventory');

create table public.korvel_inventory_transfers (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null references public.korvel_businesses on delete cascade,
  source_branch_id uuid not null,
  target_branch_id uuid,
  local_id text not null,
  status text not null,
  record jsonb not null default '{}',
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, source_branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, local_id)
);
select korvel.share_with_members('korvel_inventory_transfers', '{}');
create policy "both branches read" on public.korvel_inventory_transfers as restrictive for select to authenticated
  using (
    source_branch_id in (select korvel.visible_branches('transfers'))
    or target_branch_id in (select korvel.visible_branches('transfers'))
  );

create table public.korvel_payroll_periods (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  local_id text not null,
  status text,
  record jsonb not null default '{}',
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, branch_id, local_id)
);

create table public.korvel_payroll_records (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  local_id text not null,
  status text,
  record jsonb not null default '{}',
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, branch_id, local_id)
);

create table public.korvel_attendance_records (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  employee_id uuid not null,
  attendance_date date not null,
  local_id text,
  status text,
  time_in timestamptz,
  time_out timestamptz,
  source text not null default 'manual',
  latitude double precision,
  longitude double precision,
  accuracy_meters double precision,
  location_verification text not null default 'unverified',
  device_time timestamptz,
  server_time timestamptz,
  notes text,
  approval_version integer not null default 0,
  approved_for_payroll boolean not null default false,
  approved_at timestamptz,
  pay_period_reference text,
  breaks jsonb not null default '[]',
  sync_status text not null default 'synced',
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, branch_id, employee_id, attendance_date)
);
select korvel.share_with_members('korvel_payroll_periods', '{}', 'payroll');
select korvel.share_with_members('korvel_payroll_records', '{}', 'payroll');
select korvel.share_with_members('korvel_attendance_records', '{insert,update}', 'attendance');

-- Wages are for those who may see them, in any branch.
create function korvel.payroll_businesses() returns setof uuid language sql stable set search_path = '' as $$
  select korvel.businesses_with_right(
    '{payroll.view,payroll.manage}', '{owner,owner_monitor,branch_sales_manager,super_admin}'
  )
$$;
grant execute on function korvel.payroll_businesses to authenticated;
create policy "payroll" on public.korvel_payroll_periods as restrictive for select to authenticated
  using (business_id in (select korvel.payroll_businesses()));
create policy "payroll" on public.korvel_payroll_records as restrictive for select to authenticated
  using (business_id in (select korvel.payroll_businesses()));

select korvel.announce_rows(name) from unnest(array[
  'korvel_transactions', 'korvel_cashbox_snapshots', 'korvel_remittances', 'korvel_payroll_records',
  'korvel_payroll_periods', 'korvel_attendance_records', 'korvel_bills', 'korvel_monitoring_events',
  'korvel_notifications', 'korvel_feature_monitor_snapshots', 'korvel_inventory', 'korvel_inventory_transfers'
]) name;

-- One branch's business day, counted by the Manila calendar; without a date, today.
create function public.korvel_monitor_branch_summary(
  p_business_id uuid, p_branch_id uuid, p_business_date date default null
) returns jsonb language sql stable set search_path = '' as $$
  with day as (
    select coalesce(p_business_date, (now() at time zone 'Asia/Manila')::date) as business_date
  ), sales as (
    select sale.* from public.korvel_transactions sale, day
    where sale.business_id = p_business_id and sale.branch_id = p_branch_id
      and coalesce(sale.completed_at, sale.created_at) >= business_date::timestamp at time zone 'Asia/Manila'
      and coalesce(sale.completed_at, sale.created_at) < (business_date + 1)::timestamp at time zone 'Asia/Manila'
      and sale.status not in ('draft', 'held', 'cancelled')
  ), totals as (
    select
      coalesce(sum(total) filter (where status <> 'voided'), 0) as gross_sales,
      count(*) filter (where status <> 'voided') as transaction_count,
      count(*) filter (where status = 'voided') as void_count,
      coalesce(sum(total) filter (where status = 'voided'), 0) as void_total,
      coalesce(sum(total) filter (where status = 'refunded'), 0) as refund_total,
      max(updated_at) as updated_at
    from sales
  ), tenders as (
    select coalesce(tender ->> 'method', sales.payment_method, 'others') as method,
      sum(coalesce((tender ->> 'amount')::numeric, sales.total)) as amount
    from sales left join lateral jsonb_array_elements(
      case jsonb_typeof(payment_details) when 'array' then payment_details else '[]' end
    ) tender on true
    where sales.status <> 'voided'
    group by 1
  ), drawers as (
    select coalesce(sum(expected_cash), 0) as expected_cash, coalesce(sum(counted_cash), 0) as counted_cash,
      max(updated_at) as updated_at
    from public.korvel_cashbox_snapshots drawer, day
    where drawer.business_id = p_business_id and drawer.branch_id = p_branch_id
      and drawer.business_date = day.business_date
  )
  select jsonb_build_object(
    'businessDate', day.business_date,
    'grossSales', totals.gross_sales,
    'netSales', totals.gross_sales - totals.refund_total,
    'transactionCount', totals.transaction_count,
    'voidCount', totals.void_count,
    'voidTotal', totals.void_total,
    'refundTotal', totals.refund_total,
    'refundVoidTotal', totals.refund_total + totals.void_total,
    'byPaymentMethod', (select coalesce(jsonb_object_agg(method, amount), '{}') from tenders),
    'expectedCash', drawers.expected_cash,
    'countedCash', drawers.counted_cash,
    'serverUpdatedAt', coalesce(greatest(totals.updated_at, drawers.updated_at), now())
  )
  from day, totals, drawers
  where p_branch_id in (select korvel.visible_branches('sales'))
$$;

create function public.korvel_monitor_notification_unread_count(p_business_id uuid, p_branch_id uuid)
returns integer language sql stable set search_path = '' as $$
  select count(*)::integer from public.korvel_notifications
  where business_id = p_business_id and (branch_id = p_branch_id or branch_id is null) and status = 'unread'
$$;

-- The whole figures of a dataset that devices do not add up themselves.
create function public.business_module_pull_aggregate(
  p_business_id uuid, p_branch_id uuid, p_module text, p_dataset text, p_options jsonb default '{}'
) returns jsonb language plpgsql stable set search_path = '' as $$
begin
  if p_dataset not in ('cash', 'reports') then
    raise exception 'The dataset % has no totals.', p_dataset using errcode = '22023';
  end if;
  return public.korvel_monitor_branch_summary(
    p_business_id, p_branch_id, nullif(p_options ->> 'businessDate', '')::date
  );
end
$$;

grant execute on function
  public.korvel_upsert_feature_monitor_snapshots, public.korvel_monitor_branch_summary,
  public.korvel_monitor_notification_unread_count, public.business_module_pull_aggregate
to authenticated;
