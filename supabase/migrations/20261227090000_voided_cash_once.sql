-- Two tills that are apart may both have paid a void, and the cloud takes in both. A hand-over counts the first, once the
-- drawer that had sold has it back. Beyond that the owner looks, as for refunds. Where that drawer has paid as well, nothing
-- came back to it, which a record of nothing says.
create index on public.korvel_drawer_collections (branch_id, source_id) where source_id like 'void:%';
create function korvel.deduction_due(p_paid public.korvel_drawer_deductions) returns numeric
language sql stable set search_path = '' as $$
  select case
    when p_paid.source_id like 'void:%' and (
      exists (
        select from public.korvel_drawer_deductions earlier
        where earlier.branch_id = p_paid.branch_id and earlier.source_id = p_paid.source_id and earlier.source_id like 'void:%'
          and (earlier.created_at, earlier.id) < (p_paid.created_at, p_paid.id)
      ) or coalesce((
        select min(came_in.amount) from public.korvel_drawer_collections came_in
        where came_in.branch_id = p_paid.branch_id and came_in.source_id = p_paid.source_id
          and came_in.source_id like 'void:%'
      ), 0) < p_paid.amount
    ) then 0
    else p_paid.amount
  end
$$;

create or replace function korvel.remitted_cash(p_id uuid, p_branch uuid, p_record jsonb) returns numeric
language sql stable set search_path = '' as $$
  with lists as materialized (
    select list from korvel.remitted_lists(p_id, p_record) list
  ), receipts as materialized (
    select receipt ->> 'transactionId' as sale, (receipt ->> 'cashAmount')::numeric as cash, (
      select coalesce(sum((refund ->> 'amount')::numeric), 0) from jsonb_path_query(receipt, 'lax $.refunds[*]') refund
    ) as paid_back
    from lists, jsonb_array_elements(list -> 'coveredTransactions') receipt
  ), said as materialized (
    select paid ->> 'id' as id, max((paid ->> 'amount')::numeric) as amount
    from lists, lateral (
      select jsonb_path_query(list, 'lax $.deductions[*]')
      union all
      select jsonb_path_query(list, 'lax $.coveredTransactions[*].refunds[*]')
    ) entries(paid)
    group by 1
  )
  select coalesce(sum(amount), 0) from (
    select case when cash + paid_back >= 0 then cash + paid_back
      else greatest(cash + paid_back, -korvel.cash_gone_since(p_id, p_branch, sale)) end as amount
    from receipts
    union all
    select greatest((income ->> 'amount')::numeric, 0) from lists, jsonb_array_elements(list -> 'collections') income
    union all
    select greatest((opening ->> 'amount')::numeric, 0) from lists, jsonb_array_elements(list -> 'openingFloats') opening
    union all
    select -least(said.amount, known.amount)
    from said join (
      select id::text, korvel.deduction_due(paid) as amount from public.korvel_drawer_deductions paid
      where branch_id = p_branch and id = any(array(select korvel.uuid_or_null(said.id) from said))
      union all
      select local_id, korvel.refund_due(refund) from public.korvel_sale_refunds refund
      where business_id = (select business_id from public.korvel_branches where id = p_branch) and branch_id = p_branch
        and local_id = any(array(select said.id from said))
    ) known on known.id = said.id
    where not korvel.is_remitted(p_id, p_branch, '{}', array[said.id])
  ) cash
$$;
