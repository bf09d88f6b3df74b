-- The sale of a void that is told is looked up by its id: all sales of all years were read for each.
create or replace function korvel.is_voided_cash(
  p_branch_id uuid, p_source_type text, p_source_id text, p_amount numeric, p_pos_unit_id text, p_comes_in boolean
) returns boolean language sql stable security definer set search_path = '' as $$
  select p_source_type = 'other' and p_source_id like 'void:%' and exists (
    select from public.korvel_transactions sale
    where sale.business_id = (select business_id from public.korvel_branches where id = p_branch_id)
      and sale.branch_id = p_branch_id and sale.local_id = substr(p_source_id, 6) and sale.status = 'voided'
      and (sale.pos_unit_id = p_pos_unit_id) = p_comes_in
      and p_amount <= (
        select sum((payment ->> 'amount')::numeric) from jsonb_array_elements(sale.payment_details) payment
        where payment ->> 'method' = 'cash'
      )
  )
$$;
