-- The till that had sold may have paid a void itself, and another one as well: then nothing came back to the first, which a
-- record of nothing says. The other payout counts in no hand-over until the owner has looked.
create or replace function korvel.deduction_due(p_paid public.korvel_drawer_deductions) returns numeric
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
