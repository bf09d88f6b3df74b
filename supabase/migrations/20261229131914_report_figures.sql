-- What reports ask beside the sales: dealers, fees, deliveries and wages. Wages are for those who may see them, so a part can
-- have readers of its own.

create table korvel.parts_apart (
  part text primary key,
  rights text[] not null,
  -- As the owner shows them to other branches.
  shares text
);
alter table korvel.parts_apart enable row level security;
insert into korvel.parts_apart values ('wages', '{payroll.view,payroll.manage}', 'payroll');

-- Most kinds keep their record in a column of that name, which the row itself was called as well.
create or replace function korvel.count_figures() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  put_on constant text := format(
    'select business_id, branch_id, 1 as sign, added.* from now_there as changed_row, lateral korvel.%I(changed_row::public.%I) added',
    tg_argv[0], tg_table_name
  );
  taken_off constant text := format(
    'select business_id, branch_id, -1 as sign, added.* from before_there as changed_row, lateral korvel.%I(changed_row::public.%I) added',
    tg_argv[0], tg_table_name
  );
begin
  execute format(
    'insert into korvel.figures as known
    select business_id, branch_id, day, part, sum(sign * change.count), sum(sign * round(change.amount * 100)),
      sum(sign * round(change.quantity * 10000)), sum(sign * round(change.cost * 100))
    -- A sale whose lines say no product or no amount is a sale all the same, and has to get in.
    from (
      select business_id, branch_id, sign, day, part, coalesce(count, 0) as count, coalesce(amount, 0) as amount,
        coalesce(quantity, 0) as quantity, coalesce(cost, 0) as cost
      from (%s) given where day is not null and part is not null
    ) change
    -- Of a branch that is being deleted, the sums go by themselves.
    where exists (select from public.korvel_branches branch where branch.id = branch_id and branch.business_id = change.business_id)
    group by business_id, branch_id, day, part
    having (sum(sign * change.count), sum(sign * round(change.amount * 100)), sum(sign * round(change.quantity * 10000)),
      sum(sign * round(change.cost * 100))) <> (0, 0, 0, 0)
    order by branch_id, day, part
    on conflict (branch_id, day, part) do update set count = known.count + excluded.count,
      amount = known.amount + excluded.amount, quantity = known.quantity + excluded.quantity, cost = known.cost + excluded.cost',
    case tg_op when 'INSERT' then put_on when 'DELETE' then taken_off else put_on || ' union all ' || taken_off end
  );
  return null;
end
$$;

create or replace function korvel.keep_figures(p_table text, p_additions text) returns void language plpgsql set search_path = '' as $$
begin
  execute format('create trigger figures_added after insert on public.%I referencing new table as now_there
    for each statement execute function korvel.count_figures(%L)', p_table, p_additions);
  execute format('create trigger figures_changed after update on public.%I
    referencing old table as before_there new table as now_there
    for each statement execute function korvel.count_figures(%L)', p_table, p_additions);
  execute format('create trigger figures_removed after delete on public.%I referencing old table as before_there
    for each statement execute function korvel.count_figures(%L)', p_table, p_additions);
  execute format('insert into korvel.figures as known
    select business_id, branch_id, day, part, coalesce(sum(added.count), 0), coalesce(sum(round(added.amount * 100)), 0),
      coalesce(sum(round(added.quantity * 10000)), 0), coalesce(sum(round(added.cost * 100)), 0)
    from public.%I known_row, lateral korvel.%I(known_row) added where day is not null and part is not null
    group by 1, 2, 3, 4
    on conflict (branch_id, day, part) do update set count = known.count + excluded.count,
      amount = known.amount + excluded.amount, quantity = known.quantity + excluded.quantity, cost = known.cost + excluded.cost',
    p_table, p_additions);
end
$$;

create function korvel.other_additions_of_sale(sale public.korvel_transactions) returns setof korvel.addition
language sql stable set search_path = '' as $$
  with goods as (
    select line from jsonb_array_elements(case
      when sale.record_payload ->> 'advanceOrderPaymentKind' = 'deposit' then '[]'
      when sale.record_payload ->> 'advanceOrderPaymentKind' = 'settlement' and sale.record_payload ? 'advanceOrderItems'
        then sale.record_payload -> 'advanceOrderItems'
      else sale.items
    end) line
    where line ->> 'productId' not like 'checkout-fee:%'
      or sale.record_payload ->> 'advanceOrderPaymentKind' = 'settlement' and sale.record_payload ? 'advanceOrderItems'
  ), sums (part, amount) as (
    select 'dealer', sum((line ->> 'lineTotal')::numeric) from goods where line ->> 'customerPriceTier' = 'dealer'
    union all
    select 'fees', sum((line ->> 'lineTotal')::numeric) from jsonb_array_elements(sale.items) line
      where line ->> 'productId' like 'checkout-fee:%'
    union all
    select 'addons', round(sum((line #>> '{roofing,internalAddon}')::numeric * (line ->> 'qty')::numeric), 2) from goods
    union all
    select 'deliveries', sale.total where sale.record_payload ->> 'orderType' = 'delivery'
  )
  select korvel.business_day(sale.sold_at), part, 1, amount, 0, 0 from sums
  where amount <> 0 and sale.status not in ('voided', 'draft', 'held', 'cancelled')
    and sale.record_payload ->> 'transactionKind' is distinct from 'reward_claim'
$$;

-- The table's triggers ask for all of them under this name.
alter function korvel.additions_of_sale rename to usual_additions_of_sale;
create function korvel.additions_of_sale(sale public.korvel_transactions) returns setof korvel.addition
language sql stable set search_path = '' as $$
  select * from korvel.usual_additions_of_sale(sale) union all select * from korvel.other_additions_of_sale(sale)
$$;
insert into korvel.figures
select business_id, branch_id, day, part, sum(added.count), sum(round(added.amount * 100)), 0, 0
from public.korvel_transactions sale, lateral korvel.other_additions_of_sale(sale) added where day is not null group by 1, 2, 3, 4;

create function korvel.additions_of_pay(pay public.korvel_payroll_records) returns setof korvel.addition
language sql stable set search_path = '' as $$
  with steps as (
    select step, (step ->> 'seq')::numeric as seq
    from jsonb_array_elements(case jsonb_typeof(pay.record -> 'steps') when 'array' then pay.record -> 'steps' else '[]' end) step
  )
  -- Whoever voids a pay has the money back.
  select korvel.business_day((step ->> 'at')::timestamptz), 'wages', 1, (step ->> 'amount')::numeric, 0, 0 from steps
  where step ->> 'kind' = 'paid'
    and seq >= coalesce((select max(seq) from steps where step ->> 'kind' = 'cancelled'), 0)
$$;
select korvel.keep_figures('korvel_payroll_records', 'additions_of_pay');

-- The sums of a period, for each branch whose reports the caller may see: all parts but the items, the days, and of the items what
-- all of them come to, and the hundred that brought most and of which most was sold.
create or replace function public.korvel_figures(p_business_id uuid, p_branches uuid[], p_from date, p_until date)
returns jsonb language sql stable security definer set search_path = '' as $$
  with hidden as (
    select branch, apart.part from unnest(p_branches) branch, korvel.parts_apart apart
    where branch not in (select korvel.may_read(apart.shares, variadic apart.rights))
  ), given as (
    select * from korvel.figures
    where branch_id = any(p_branches) and business_id = p_business_id and day between p_from and p_until
      and branch_id in (select korvel.may_read('sales', 'reports.view'))
      and not exists (select from hidden where hidden.branch = figures.branch_id and hidden.part = figures.part)
  ), parts as (
    select branch_id, part, sum(count) as count, sum(amount) as amount, sum(quantity) as quantity, sum(cost) as cost
    from given group by branch_id, part
  ), sums as (
    select *,
      row_number() over (partition by branch_id, split_part(part, ':', 1) order by amount desc, part) as place,
      row_number() over (partition by branch_id, split_part(part, ':', 1) order by quantity desc, part) as place_by_quantity
    from parts where (count, amount, quantity, cost) <> (0, 0, 0, 0)
    union all
    select branch_id, split_part(part, ':', 1) || ':', sum(count), sum(amount), sum(quantity), sum(cost), 1, 1
    from parts where part like 'item:%' or part like 'returned:%'
    group by branch_id, split_part(part, ':', 1)
    having (sum(count), sum(amount), sum(quantity), sum(cost)) <> (0, 0, 0, 0)
  ), days as (
    select branch_id, day, part, count, amount from given where part in ('sales', 'refunds')
  )
  select jsonb_build_object('asOf', now(), 'branches', coalesce(jsonb_object_agg(branch, jsonb_build_object(
    'sums', (
      select coalesce(jsonb_agg(jsonb_build_array(part, count, amount, quantity, cost) order by part), '[]')
      from sums where branch_id = branch and (place <= 100 or place_by_quantity <= 100)
    ),
    'days', (
      select coalesce(jsonb_agg(jsonb_build_array(day, part, count, amount) order by day, part), '[]')
      from days where branch_id = branch and (count, amount) <> (0, 0)
    )
  )), '{}'))
  from unnest(p_branches) branch where branch in (select korvel.may_read('sales', 'reports.view'))
$$;
