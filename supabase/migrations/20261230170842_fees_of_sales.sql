-- A store that delivers and installs asks how much of its fees was for which: the devices count the same two parts.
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
  )
  select korvel.business_day(sale.sold_at), part, 1, amount, 0, 0 from sums
  where amount <> 0 and sale.status not in ('voided', 'draft', 'held', 'cancelled')
    and sale.record_payload ->> 'transactionKind' is distinct from 'reward_claim'
$$;
insert into korvel.figures
select business_id, branch_id, day, part, sum(added.count), sum(round(added.amount * 100)), 0, 0
from public.korvel_transactions sale, lateral korvel.other_additions_of_sale(sale) added
where day is not null and part in ('trucking', 'installation') group by 1, 2, 3, 4;
