-- A salon's haircuts cost it nothing, and so do the services of a clinic, a laundry and a gym. Sales of before did not say so: earlier
-- months showed no profit of them. Where some of it was paid back, its refund says neither: that stays as it was.

create function korvel.is_own_work(sale public.korvel_transactions, p_line jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(sale.record_payload ->> 'businessVertical' in ('clinic', 'fitness', 'laundry', 'salon')
    and p_line ->> 'itemKind' in ('service', 'package', 'membership_plan'), false)
$$;

create or replace function korvel.other_additions_of_sale(sale public.korvel_transactions) returns setof korvel.addition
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
  ), fees as (
    select (line ->> 'lineTotal')::numeric as amount, case
      when line ->> 'productId' = 'checkout-fee:delivery-fee' then 'trucking'
      when line ->> 'name' ~* '\m(labou?r|install)' then 'installation'
    end as service
    from jsonb_array_elements(sale.items) line where line ->> 'productId' like 'checkout-fee:%'
  ), prices as (
    select (line ->> 'lineTotal')::numeric as amount,
      korvel.cost_of_line(line) is null and not (sale.status = 'completed' and korvel.is_own_work(sale, line)) as is_uncosted
    from goods where line ->> 'productId' not like 'checkout-fee:%'
  ), sums (part, amount) as (
    select 'dealer', sum((line ->> 'lineTotal')::numeric) from goods where line ->> 'customerPriceTier' = 'dealer'
    union all
    select 'fees', sum(amount) from fees
    union all
    select service, sum(amount) from fees where service is not null group by service
    union all
    select 'addons', round(sum((line #>> '{roofing,internalAddon}')::numeric * (line ->> 'qty')::numeric), 2) from goods
    union all
    select 'deliveries', sale.total where sale.record_payload ->> 'orderType' = 'delivery'
    union all
    select 'uncosted', round(coalesce(sum(amount) filter (where is_uncosted), 0)
      * (sum(amount) - coalesce(sale.discount_total, 0)) / nullif(sum(amount), 0), 2) from prices
  )
  select korvel.business_day(sale.sold_at), part, 1, amount, 0, 0 from sums
  where amount <> 0 and sale.status not in ('voided', 'draft', 'held', 'cancelled')
    and sale.record_payload ->> 'transactionKind' is distinct from 'reward_claim'
$$;

do $$
declare
  branches constant uuid[] := array(
    select distinct branch_id from public.korvel_transactions
    where record_payload ->> 'businessVertical' in ('clinic', 'fitness', 'laundry', 'salon')
  );
begin
  delete from korvel.figures where part = 'uncosted' and branch_id = any(branches);
  insert into korvel.figures
  select business_id, branch_id, day, part, sum(count), sum(round(amount * 100)), 0, 0 from (
    select sale.business_id, sale.branch_id, added.*
    from public.korvel_transactions sale, lateral korvel.other_additions_of_sale(sale) added where branch_id = any(branches)
    union all
    select refund.business_id, refund.branch_id, added.*
    from public.korvel_sale_refunds refund, lateral korvel.additions_of_refund(refund) added where branch_id = any(branches)
  ) each where day is not null and part = 'uncosted' group by 1, 2, 3, 4;
end
$$;
