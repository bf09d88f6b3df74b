-- What was paid for goods of which nobody has said what they cost is no profit: the devices count it as a part of its own.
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
    select (line ->> 'lineTotal')::numeric as amount, korvel.cost_of_line(line) is null as is_uncosted from goods
    where line ->> 'productId' not like 'checkout-fee:%'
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
create or replace function korvel.additions_of_refund(refund public.korvel_sale_refunds) returns setof korvel.addition
language sql stable set search_path = '' as $$
  with sums (part, count, amount, quantity, cost) as (
    select 'refunds', 1, refund.amount, 0.0, 0.0
    union all select 'back:' || (back ->> 'method'), 1, (back ->> 'amount')::numeric, 0, 0
      from jsonb_array_elements(refund.record_payload -> 'tenderAllocations') back
    union all select 'returned:' || coalesce(nullif(line ->> 'variantId', ''), line ->> 'productId'), 1,
      (line ->> 'amount')::numeric, (line ->> 'quantity')::numeric,
      case when (line ->> 'restock')::boolean then coalesce((line ->> 'cost')::numeric, 0) else 0 end
      from jsonb_array_elements(refund.record_payload -> 'lineAllocations') line
    union all select 'charges', 0, -(refund.record_payload ->> 'serviceCharge')::numeric, 0, 0
      where (refund.record_payload ->> 'serviceCharge')::numeric <> 0
    union all select 'uncosted', 0, -sum((line ->> 'amount')::numeric), 0, 0
      from jsonb_array_elements(refund.record_payload -> 'lineAllocations') line
      where (line ->> 'restock')::boolean and line ->> 'cost' is null and line ->> 'productId' not like 'checkout-fee:%'
      having sum((line ->> 'amount')::numeric) <> 0
  )
  select korvel.business_day(refund.created_at), sums.* from sums
$$;

insert into korvel.figures
select business_id, branch_id, day, part, sum(count), sum(round(amount * 100)), 0, 0 from (
  select sale.business_id, sale.branch_id, added.*
  from public.korvel_transactions sale, lateral korvel.other_additions_of_sale(sale) added
  union all
  select refund.business_id, refund.branch_id, added.*
  from public.korvel_sale_refunds refund, lateral korvel.additions_of_refund(refund) added
) each where day is not null and part = 'uncosted' group by 1, 2, 3, 4;
