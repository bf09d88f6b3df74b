-- Money that went back for goods without a known cost was paid for nothing, also where they came back broken: else a café that
-- refunds a dish loses its whole price from the profit of its other dishes.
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
      where line ->> 'cost' is null and line ->> 'productId' not like 'checkout-fee:%'
      having sum((line ->> 'amount')::numeric) <> 0
  )
  select korvel.business_day(refund.created_at), sums.* from sums
$$;

insert into korvel.figures as known
select business_id, branch_id, korvel.business_day(created_at), 'uncosted', 0, -sum(round((line ->> 'amount')::numeric * 100)), 0, 0
from public.korvel_sale_refunds refund, jsonb_array_elements(refund.record_payload -> 'lineAllocations') line
where (line ->> 'restock')::boolean is not true and line ->> 'cost' is null and line ->> 'productId' not like 'checkout-fee:%'
group by 1, 2, 3 having sum((line ->> 'amount')::numeric) <> 0
on conflict (branch_id, day, part) do update set amount = known.amount + excluded.amount;
