-- What an owner follows from another device.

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
-- Whatever somebody may do, their device tells the trail of it.
create policy "members read" on public.korvel_monitoring_events for select to authenticated
  using (branch_id in (select korvel.places()) or branch_id in (select korvel.may_read('timeline', 'reports.view')));
create policy "whoever works here adds" on public.korvel_monitoring_events for insert to authenticated
  with check (branch_id in (select korvel.workplaces()));
create policy "whoever works here repeats" on public.korvel_monitoring_events for update to authenticated
  using (branch_id in (select korvel.workplaces()));
-- Only what the sample data wrote goes away with it.
create policy "samples go" on public.korvel_monitoring_events for delete to authenticated
  using (branch_id in (select korvel.workplaces()) and event_key like 'korvel-demo:%');
select korvel.guard_table('korvel_monitoring_events');

-- The trail stays as it was first told: an upload that is repeated changes nothing.
create function korvel.keep_as_written() returns trigger language plpgsql set search_path = '' as $$
begin
  return old;
end
$$;
create trigger keep_as_written before update on public.korvel_monitoring_events
  for each row execute function korvel.keep_as_written();

-- A till uploads what its staff did, also for those who have gone home. So the actor is what the till says, and beside it
-- stands whose account said so.
create function korvel.sign_event() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null then
    new.actor := coalesce(new.actor, '{}') || jsonb_build_object('sentBy', (
      select jsonb_strip_nulls(jsonb_build_object(
        'id', auth.uid(), 'name', member.full_name, 'email', member.email, 'role', member.role_id
      ))
      from public.korvel_users member
      where member.auth_user_id = auth.uid() and member.business_id = new.business_id
      order by member.branch_id = new.branch_id desc limit 1
    ));
  end if;
  return new;
end
$$;
create trigger sign_event before insert on public.korvel_monitoring_events
  for each row execute function korvel.sign_event();

-- After `sign_event`, which signs for people: triggers run in the order of their names.
create trigger sign_for_till before insert on public.korvel_monitoring_events
  for each row execute function korvel.sign_for_till();

create table public.korvel_feature_monitor_snapshots (
  -- The key says nothing: the hosted service tells everybody who asks that a row was deleted, and its key.
  id uuid not null default gen_random_uuid() primary key,
  business_id uuid not null,
  branch_id uuid not null,
  feature_key text not null,
  payload jsonb not null,
  source_updated_at timestamptz,
  device_id text,
  updated_at timestamptz not null default now(),
  unique (business_id, branch_id, feature_key),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
-- Every device tells how its branch is doing, and what everybody earns.
select korvel.record_table('korvel_feature_monitor_snapshots', null, '{
  "read": ["reports.view"],
  "add": [], "change": [], "remove": []
}', 'dashboard');

create policy "wages" on public.korvel_feature_monitor_snapshots as restrictive for select to authenticated
  using (feature_key <> 'payroll' or business_id in (select korvel.may_read(null, 'payroll.view', 'payroll.manage')));

-- Who may tell the owner how something stands: those whose work it is.
create function korvel.rights_to_tell(p_feature text) returns text[] language sql immutable set search_path = '' as $$
  select case
    when p_feature in ('pos', 'transactions', 'cashbox', 'timeline', 'accessories', 'support', 'notifications') then '{pos.use}'
    when p_feature = 'inventory' then '{pos.use,inventory.manage,stock_count.manage}'
    when p_feature = 'purchase_orders' then '{purchase_orders.manage,purchase_orders.create}'
    when p_feature = 'customers' then '{customers.manage}'
    when p_feature = 'bills' then '{bills.manage}'
    when p_feature = 'expenses' then '{expenses.manage}'
    when p_feature = 'credit' then '{credit.manage}'
    when p_feature = 'payroll' then '{payroll.view}'
    when p_feature = 'attendance' then '{attendance.manage}'
    when p_feature = 'reports' then '{reports.view}'
    when p_feature = 'roles' then '{roles.manage}'
    when p_feature = 'settings' then '{settings.manage,store_profile.manage}'
    else '{}'
  end::text[]
$$;

create function public.korvel_upsert_feature_monitor_snapshots(
  p_business_id uuid, p_branch_id uuid, p_device_id text, p_features jsonb
) returns void language plpgsql security definer set search_path = '' as $$
declare
  held constant text[] := array(select right_key from korvel.rights() where place = p_branch_id);
  sender constant jsonb := jsonb_build_object('sentBy', korvel.sender_in(p_business_id, p_branch_id));
begin
  if (p_branch_id in (select korvel.workplaces())) is not true then
    raise exception 'You may not report for this branch.' using errcode = '42501';
  end if;
  insert into public.korvel_feature_monitor_snapshots as stored (
    business_id, branch_id, feature_key, payload, source_updated_at, device_id
  )
  select distinct on (feature ->> 'featureKey')
    p_business_id, p_branch_id, feature ->> 'featureKey', feature -> 'payload' || sender,
    least((feature ->> 'sourceUpdatedAt')::timestamptz, now()), p_device_id
  from jsonb_array_elements(p_features) feature
  where korvel.rights_to_tell(feature ->> 'featureKey') && held and jsonb_typeof(feature -> 'payload') = 'object'
  on conflict (business_id, branch_id, feature_key) do update set
    payload = excluded.payload, source_updated_at = excluded.source_updated_at,
    device_id = excluded.device_id, updated_at = now()
  -- A device that was offline for a day does not put yesterday's figures over today's of another.
  where stored.device_id is not distinct from excluded.device_id
    or coalesce(excluded.source_updated_at >= stored.source_updated_at, true);
end
$$;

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
-- Whoever they are for puts them aside, and nobody writes them anew.
select korvel.record_table('korvel_notifications', null, '{
  "read": ["notifications.view", "reports.view"],
  "add": [], "change": ["reports.view"], "remove": []
}');
revoke update on public.korvel_notifications from authenticated;
grant update (status, read_at) on public.korvel_notifications to authenticated;

create function public.korvel_monitor_notification_unread_count(p_business_id uuid, p_branch_id uuid)
returns integer language sql stable set search_path = '' as $$
  select count(*)::integer from public.korvel_notifications
  where business_id = p_business_id and (branch_id = p_branch_id or branch_id is null) and status = 'unread'
$$;

select korvel.announce_rows(name) from unnest(array[
  'korvel_monitoring_events', 'korvel_feature_monitor_snapshots', 'korvel_notifications'
]) name;

-- One branch's business day, counted by the Manila calendar; without a date, today.
create function public.korvel_monitor_branch_summary(
  p_business_id uuid, p_branch_id uuid, p_business_date date default null
) returns jsonb language sql stable set search_path = '' as $$
  with day as (
    select business_date, business_date::timestamp at time zone 'Asia/Manila' as starts_at,
      (business_date + 1)::timestamp at time zone 'Asia/Manila' as ends_at
    from coalesce(p_business_date, (now() at time zone 'Asia/Manila')::date) business_date
  ), sales as (
    select sale.* from public.korvel_transactions sale, day
    where sale.business_id = p_business_id and sale.branch_id = p_branch_id
      and sale.sold_at >= day.starts_at and sale.sold_at < day.ends_at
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
  where p_branch_id in (
    select korvel.may_read('sales', 'pos.use', 'transactions.view', 'dashboard.view', 'reports.view')
  )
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
  public.korvel_upsert_feature_monitor_snapshots, public.korvel_monitor_notification_unread_count,
  public.korvel_monitor_branch_summary, public.business_module_pull_aggregate
to authenticated;
