-- A salon's sale of before that was paid back in part showed no profit at all. Now only what came back shows none: its refund takes
-- just that off again.
alter function korvel.other_additions_of_sale rename to other_additions_before;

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
  ), fees as (
    select (line ->> 'lineTotal')::numeric as amount, case
      when line ->> 'productId' = 'checkout-fee:delivery-fee' then 'trucking'
      when line ->> 'name' ~* '\m(labou?r|install)' then 'installation'
    end as service
    from jsonb_array_elements(sale.items) line where line ->> 'productId' like 'checkout-fee:%'
  ), prices as (
    select (line ->> 'lineTotal')::numeric as amount, korvel.cost_of_line(line) is null as is_uncosted,
      korvel.is_own_work(sale, line) as is_work
    from goods where line ->> 'productId' not like 'checkout-fee:%'
  ), uncosted as (
    select round(bought * paid / nullif(worth, 0), 2) as bought, round(work * paid / nullif(worth, 0), 2) as work
    from (
      select sum(amount) as worth, sum(amount) - coalesce(sale.discount_total, 0) as paid,
        coalesce(sum(amount) filter (where is_uncosted and not is_work), 0) as bought,
        coalesce(sum(amount) filter (where is_uncosted and is_work), 0) as work
      from prices
    ) all_of_them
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
    select 'uncosted', bought + case sale.status when 'refunded' then work
      else least(work, coalesce((sale.record_payload ->> 'refundedTotal')::numeric, 0)) end from uncosted
  )
  select korvel.business_day(sale.sold_at), part, 1, amount, 0, 0 from sums
  where amount <> 0 and sale.status not in ('voided', 'draft', 'held', 'cancelled')
    and sale.record_payload ->> 'transactionKind' is distinct from 'reward_claim'
$$;

-- Only of these has it changed: to count all sales again would keep the tills of a large branch waiting.
insert into korvel.figures as known
select business_id, branch_id, day, part, sum(sign * count), sum(sign * round(amount * 100)), 0, 0
from public.korvel_transactions sale, lateral (
  select 1 as sign, added.* from korvel.other_additions_of_sale(sale) added
  union all
  select -1, added.* from korvel.other_additions_before(sale) added
) changed
where sale.status in ('refunded', 'partially_refunded') and day is not null and part = 'uncosted'
group by 1, 2, 3, 4 having sum(sign * round(amount * 100)) <> 0
on conflict (branch_id, day, part) do update set count = known.count + excluded.count, amount = known.amount + excluded.amount;

drop function korvel.other_additions_before;
