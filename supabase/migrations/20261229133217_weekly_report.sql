-- The week of a branch by e-mail, also when all of its devices are off.

select korvel.record_table('korvel_weekly_reports', 'weekly_reports', '{
  "read": ["settings.manage"], "add": ["settings.manage"], "change": ["settings.manage"], "remove": []
}');

update korvel.kinds set survives_reset = true where table_name = 'korvel_weekly_reports';

-- What became of it. Whoever sends writes here, and whoever changes the settings there: neither overwrites the other.
create table korvel.report_sends (
  business_id uuid not null,
  branch_id uuid not null,
  -- The last of its seven days.
  period_end date not null,
  claimed_at timestamptz not null default now(),
  sent_at timestamptz,
  error text,
  primary key (branch_id, period_end),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
alter table korvel.report_sends enable row level security;

create function korvel.is_service() returns boolean language sql stable set search_path = '' as $$
  select coalesce(nullif(current_setting('request.jwt.claims', true), '')::jsonb ->> 'role', '') = 'service_role'
$$;

-- True for one sender at a time: an owner's phone, their tablet and the clock of the cloud may all find that it is due. One that
-- died while it was sending holds nobody up for long. By hand it goes out again, but not twice for two presses.
create function public.korvel_claim_weekly_report(
  p_business_id uuid, p_branch_id uuid, p_period_end date, p_by_hand boolean default false
) returns boolean language plpgsql security definer set search_path = '' as $$
begin
  if not korvel.is_service() then perform korvel.need(p_branch_id, 'settings.manage'); end if;
  insert into korvel.report_sends as known (business_id, branch_id, period_end) values (p_business_id, p_branch_id, p_period_end)
  on conflict (branch_id, period_end) do update set claimed_at = now(), error = null
  where case
    when known.error is not null then true
    when known.sent_at is null then known.claimed_at < now() - interval '10 minutes'
    else p_by_hand and known.sent_at < now() - interval '1 minute'
  end;
  return found;
end
$$;

create function public.korvel_settle_weekly_report(p_business_id uuid, p_branch_id uuid, p_period_end date, p_error text)
returns void language plpgsql security definer set search_path = '' as $$
begin
  if not korvel.is_service() then perform korvel.need(p_branch_id, 'settings.manage'); end if;
  update korvel.report_sends set error = left(p_error, 300), sent_at = case when p_error is null then now() else sent_at end
  where business_id = p_business_id and branch_id = p_branch_id and period_end = p_period_end;
end
$$;

create function public.korvel_last_weekly_report(p_business_id uuid, p_branch_id uuid)
returns jsonb language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'sentAt', max(sent_at),
    'error', (array_agg(error order by period_end desc))[1]
  )
  from korvel.report_sends
  where business_id = p_business_id and branch_id = p_branch_id and branch_id in (select korvel.may('settings.manage'))
$$;

-- Of this hour in Manila. What failed is tried again in the next one.
create function public.korvel_due_weekly_reports()
returns table (business_id uuid, branch_id uuid) language sql stable security definer set search_path = '' as $$
  with clock as (select now() at time zone 'Asia/Manila' as here)
  select report.business_id, report.branch_id from public.korvel_weekly_reports report, clock
  where korvel.is_service() and (report.record ->> 'enabled')::boolean
    and extract(dow from here) = (report.record ->> 'dayOfWeek')::integer
    and extract(hour from here) >= (report.record ->> 'hour')::integer
    and not exists (
      select from korvel.report_sends sent
      where sent.branch_id = report.branch_id and sent.period_end = here::date and sent.error is null
        and (sent.sent_at is not null or sent.claimed_at > now() - interval '10 minutes')
    )
$$;

create function korvel.peso(p_amount numeric) returns text language sql immutable set search_path = '' as $$
  select 'PHP ' || to_char(coalesce(p_amount, 0), 'FM999,999,999,990.00')
$$;

-- All that the mail says: its tables, each with at most a hundred rows and how many there are.
create function public.korvel_weekly_report(p_business_id uuid, p_branch_id uuid, p_until date)
returns jsonb language plpgsql stable security definer set search_path = '' as $$
declare
  since constant date := p_until - 6;
  included constant jsonb := coalesce((
    select record -> 'include' from public.korvel_weekly_reports
    where business_id = p_business_id and branch_id = p_branch_id limit 1
  ), '{}');
  parts constant jsonb := coalesce((
    select jsonb_object_agg(part, jsonb_build_array(count, amount)) from (
      select part, sum(count) as count, sum(amount) / 100.0 as amount from korvel.figures
      where branch_id = p_branch_id and business_id = p_business_id and day between since and p_until
        and part in ('sales', 'refunds', 'voids', 'discounts')
      group by part
    ) sums
  ), '{}');
  tables jsonb := '[]';
  count_of constant jsonb := jsonb_build_object(
    'sales', coalesce((parts #>> '{sales,0}')::numeric, 0), 'voids', coalesce((parts #>> '{voids,0}')::numeric, 0),
    'refunds', coalesce((parts #>> '{refunds,0}')::numeric, 0)
  );
  gross constant numeric := coalesce((parts #>> '{sales,1}')::numeric, 0);
begin
  if not korvel.is_service() then perform korvel.need(p_branch_id, 'reports.view'); end if;
  if (included ->> 'sales') is distinct from 'false' then
    tables := tables || jsonb_build_object('title', 'Sales report', 'columns', '["Metric", "Value"]'::jsonb, 'rows', jsonb_build_array(
      jsonb_build_array('Gross sales', korvel.peso(gross)),
      jsonb_build_array('Net sales', korvel.peso(gross - coalesce((parts #>> '{refunds,1}')::numeric, 0))),
      jsonb_build_array('Transactions', count_of -> 'sales'),
      jsonb_build_array('Discounts', korvel.peso((parts #>> '{discounts,1}')::numeric)),
      jsonb_build_array('Average transaction', korvel.peso(gross / nullif((count_of ->> 'sales')::numeric, 0))),
      jsonb_build_array('Voided', count_of -> 'voids'), jsonb_build_array('Refunded', count_of -> 'refunds')
    ));
  end if;
  if (included ->> 'transactions') is distinct from 'false' then
    tables := tables || jsonb_build_object(
      'title', 'Transactions report', 'columns', '["Date", "Receipt", "Status", "Items", "Payment", "Total"]'::jsonb,
      'total', (count_of ->> 'sales')::numeric + (count_of ->> 'voids')::numeric,
      'rows', (
        select coalesce(jsonb_agg(jsonb_build_array(
          korvel.business_day(sold_at), receipt_number, replace(status, '_', ' '),
          (select sum((item ->> 'qty')::numeric) from jsonb_array_elements(items) item),
          (select string_agg(distinct tender ->> 'method', ', ') from jsonb_array_elements(
            case jsonb_typeof(payment_details) when 'array' then payment_details else '[]' end) tender),
          korvel.peso(total)
        ) order by sold_at desc), '[]') from (
          select * from public.korvel_transactions
          where business_id = p_business_id and branch_id = p_branch_id
            and sold_at >= since::timestamp at time zone 'Asia/Manila' and sold_at < (p_until + 1)::timestamp at time zone 'Asia/Manila'
          order by sold_at desc limit 100
        ) newest
      )
    );
  end if;
  if (included ->> 'remittances') is distinct from 'false' then
    tables := tables || jsonb_build_object(
      'title', 'Remittance report', 'columns', '["Date", "Cashier", "Expected", "Remitted", "Difference", "Status"]'::jsonb,
      'rows', (
        select coalesce(jsonb_agg(jsonb_build_array(
          business_date, record #>> '{shift,cashierName}', korvel.peso((record ->> 'expectedCash')::numeric),
          korvel.peso(coalesce(record ->> 'actualRemittance', record ->> 'countedCash')::numeric),
          korvel.peso((record ->> 'difference')::numeric), replace(status, '_', ' ')
        ) order by business_date desc, created_at desc), '[]') from public.korvel_remittances
        where business_id = p_business_id and branch_id = p_branch_id and business_date between since and p_until and status <> 'draft'
      )
    );
  end if;
  if (included ->> 'expensesAndBills') is distinct from 'false' then
    tables := tables || jsonb_build_object(
      'title', 'Expenses report', 'columns', '["Date", "Category", "Description", "Method", "Amount"]'::jsonb,
      'rows', (
        select coalesce(jsonb_agg(jsonb_build_array(
          record -> 'date', record -> 'categoryName', record -> 'description', coalesce(record ->> 'paymentMethod', 'cash'),
          korvel.peso((record ->> 'amount')::numeric)
        ) order by record ->> 'date' desc), '[]') from public.korvel_expenses
        where business_id = p_business_id and branch_id = p_branch_id
          and record ->> 'date' between since::text and p_until::text
      )
    ) || jsonb_build_object(
      'title', 'Bills report', 'columns', '["Due date", "Bill", "Category", "Status", "Amount"]'::jsonb,
      'rows', (
        select coalesce(jsonb_agg(jsonb_build_array(
          due_date, name, metadata ->> 'category',
          case when paid_at is not null then 'paid' when due_date < p_until then 'overdue' else 'unpaid' end, korvel.peso(amount)
        ) order by due_date), '[]') from public.korvel_bills
        where business_id = p_business_id and branch_id = p_branch_id and (
          korvel.business_day(created_at) >= since or korvel.business_day(paid_at) >= since or due_date between since and p_until
          or paid_at is null and due_date < since
        )
      )
    );
  end if;
  if (included ->> 'inventory') is distinct from 'false' then
    tables := tables || (
      select jsonb_build_object(
        'title', 'Inventory report', 'columns', '["Item", "Stock", "Unit", "Status", "Low-stock level"]'::jsonb,
        'total', count(*),
        -- What has to be bought comes first: a hundred rows are all that there are.
        'rows', coalesce((jsonb_agg(jsonb_build_array(name, quantity, unit, replace(status, '_', ' '), threshold)
          order by status <> 'out_of_stock', status <> 'low_stock', lower(name))), '[]')
      ) from korvel.stock_of_branch(p_business_id, p_branch_id)
    );
  end if;
  if (included ->> 'customers') is distinct from 'false' then
    tables := tables || (
      select jsonb_build_object('title', 'Customer report', 'columns', '["Metric", "Value"]'::jsonb, 'rows', jsonb_build_array(
        jsonb_build_array('Total customers', count(*)),
        jsonb_build_array('Active', count(*) filter (where coalesce(status, 'active') = 'active')),
        jsonb_build_array('New this week', count(*) filter (where korvel.business_day(created_at::timestamptz) >= since))
      )) from public.korvel_customers
      where business_id = p_business_id and (branch_id is null or branch_id = p_branch_id)
    );
  end if;
  if (included ->> 'employees') is distinct from 'false' then
    tables := tables || (
      select jsonb_build_object('title', 'Employee report', 'columns', '["Metric", "Value"]'::jsonb, 'rows', jsonb_build_array(
        jsonb_build_array('Active employees', count(*) filter (where status = 'active')),
        jsonb_build_array('On leave', count(*) filter (where status = 'on_leave')),
        jsonb_build_array('Inactive', count(*) filter (where status in ('inactive', 'suspended', 'pending'))),
        jsonb_build_array('Resigned', count(*) filter (where status = 'resigned')),
        jsonb_build_array('Terminated', count(*) filter (where status = 'terminated'))
      )) from public.korvel_employees
      where business_id = p_business_id and branch_id = p_branch_id and deleted_at is null
    );
  end if;
  return jsonb_build_object(
    'from', since, 'until', p_until, 'tables', tables,
    'branch', (select branch_name from public.korvel_branches where id = p_branch_id and business_id = p_business_id),
    'recipient', (
      select record ->> 'recipientEmail' from public.korvel_weekly_reports
      where business_id = p_business_id and branch_id = p_branch_id limit 1
    )
  );
end
$$;

grant execute on function public.korvel_claim_weekly_report, public.korvel_settle_weekly_report, public.korvel_last_weekly_report,
  public.korvel_weekly_report to authenticated;

-- One branch a call: a function has two seconds. The address and the key of the project are its own secrets, see the README.
create function korvel.send_weekly_reports() returns void language plpgsql security definer set search_path = '' as $$
declare
  due record;
begin
  perform set_config('request.jwt.claims', '{"role": "service_role"}', true);
  for due in select * from public.korvel_due_weekly_reports() loop
    perform net.http_post(
      url := (select decrypted_secret from vault.decrypted_secrets where name = 'korvel_url') || '/functions/v1/korvel-weekly-report',
      headers := jsonb_build_object(
        'content-type', 'application/json',
        'authorization', 'Bearer ' || (select decrypted_secret from vault.decrypted_secrets where name = 'korvel_service_key')
      ),
      body := jsonb_build_object('action', 'send', 'businessId', due.business_id, 'branchId', due.branch_id)
    );
  end loop;
end
$$;

-- A cloud on one machine has neither clock nor line of its own: a timer beside it asks instead.
do $$
begin
  if (select count(*) from pg_available_extensions where name in ('pg_cron', 'pg_net')) = 2 then
    create extension if not exists pg_cron;
    create extension if not exists pg_net;
    perform cron.schedule('korvel-weekly-reports', '7 * * * *', 'select korvel.send_weekly_reports()');
  end if;
end
$$;
