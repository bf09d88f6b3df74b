-- Why a sale cannot be what its till says it is; null where it adds up. Without a discount or a tax there was none. Any other
-- amount that is missing is the fault of its own sale: until now it kept out all that were sent along.
create or replace function korvel.fault_of_sale(p_sale jsonb) returns text language sql immutable set search_path = '' as $$
  select case
    when jsonb_typeof(p_sale -> 'items') is distinct from 'array' then 'This sale has no lines.'
    when (p_sale ->> 'total')::numeric < 0
      or exists (select from jsonb_array_elements(p_sale -> 'payments') paid where (paid ->> 'amount')::numeric < 0)
      then 'A sale cannot bring in less than nothing.'
    when (abs(korvel.sum_of(p_sale -> 'items', 'lineTotal') - (p_sale ->> 'subtotal')::numeric) <= 0.011) is not true
      then 'The lines of this sale do not add up to its subtotal.'
    when (abs(
      (p_sale ->> 'subtotal')::numeric - coalesce((p_sale ->> 'discountTotal')::numeric, 0)
        + coalesce((p_sale ->> 'serviceChargeTotal')::numeric, 0)
        + case when (p_sale ->> 'taxInclusive')::boolean then 0 else coalesce((p_sale ->> 'taxTotal')::numeric, 0) end
        - (p_sale ->> 'total')::numeric
    ) <= 0.011) is not true then 'The amounts of this sale do not add up to its total.'
    when abs(korvel.sum_of(p_sale -> 'payments', 'amount') - (p_sale ->> 'total')::numeric) > 0.011
      then 'The payments of this sale do not add up to its total.'
    when coalesce(p_sale ->> 'status', '') not in ('completed', 'voided', 'refunded', 'partially_refunded')
      then 'This sale has no known status.'
  end
$$;
