-- What an owner's device asks all day long must not read every sale of the branch: what was sold today, whether anything is
-- new, and the newest sales.

-- A column, because behind a policy no index serves an expression, and no generated one: PostgreSQL 18 updates no announced
-- table that has one.
alter table public.korvel_transactions add column sold_at timestamptz;
create function korvel.date_sale() returns trigger language plpgsql set search_path = '' as $$
begin
  new.sold_at := coalesce(new.completed_at, new.created_at);
  return new;
end
$$;
create trigger sold_at before insert or update on public.korvel_transactions
  for each row execute function korvel.date_sale();
-- Devices have nothing to fetch because of it.
alter table public.korvel_transactions disable trigger user;
update public.korvel_transactions set sold_at = coalesce(completed_at, created_at);
alter table public.korvel_transactions enable trigger user, alter column sold_at set not null;

create index korvel_transactions_sold on public.korvel_transactions (business_id, branch_id, sold_at);
create index korvel_transactions_created on public.korvel_transactions (business_id, branch_id, created_at);
drop index public.korvel_transactions_newest;
create index korvel_transactions_newest on public.korvel_transactions (
  business_id, branch_id, completed_at desc nulls last, id desc
);

-- One branch's business day, counted by the Manila calendar; without a date, today.
create or replace function public.korvel_monitor_branch_summary(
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
  where p_branch_id in (select korvel.visible_branches('sales'))
$$;
