-- Two tills that were apart have paid back the same sale, and the later hand-over is looked at by the owner. It said that its
-- figures didn't add up, as if its cashier had lied.
create function korvel.paid_back_again(p_id uuid, p_branch uuid, p_record jsonb) returns numeric
language sql stable set search_path = '' as $$
  with said as materialized (
    select paid ->> 'id' as id, max((paid ->> 'amount')::numeric) as amount
    from korvel.remitted_lists(p_id, p_record) list, lateral (
      select jsonb_path_query(list, 'lax $.deductions[*]')
      union all
      select jsonb_path_query(list, 'lax $.coveredTransactions[*].refunds[*]')
    ) entries(paid)
    group by 1
  )
  select coalesce(sum(least(said.amount, known.amount) - least(said.amount, known.due)), 0)
  from said join (
    select id::text, amount, korvel.deduction_due(paid) as due from public.korvel_drawer_deductions paid
    where branch_id = p_branch and id = any(array(select korvel.uuid_or_null(said.id) from said)) and exists (
      select from public.korvel_drawer_collections came_in
      where came_in.branch_id = paid.branch_id and came_in.source_id = paid.source_id
        and came_in.source_id like 'void:%' and came_in.amount >= paid.amount
    )
    union all
    select local_id, amount, korvel.refund_due(refund) from public.korvel_sale_refunds refund
    where business_id = (select business_id from public.korvel_branches where id = p_branch) and branch_id = p_branch
      and local_id = any(array(select said.id from said))
  ) known on known.id = said.id
  where not korvel.is_remitted(p_id, p_branch, '{}', array[said.id])
$$;

create function korvel.say_paid_back_again() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  expected constant numeric := new.record ->> 'expectedCash';
  again constant numeric := korvel.paid_back_again(new.id, new.branch_id, new.record);
begin
  if again > 0 and abs(korvel.remitted_cash(new.id, new.branch_id, new.record) - again - expected) < 0.009
    and abs((new.record ->> 'actualRemittance')::numeric - expected - (new.record ->> 'difference')::numeric) < 0.009
  then
    new.record := new.record || jsonb_build_object(
      'duplicateCorrectionReason', 'Two tills have paid back the same sale. Ask both cashiers about it.'
    );
  end if;
  return new;
end
$$;
-- Named to run behind `guard_remittance`.
create trigger guard_remittance_reason before insert or update on public.korvel_remittances
  for each row when (
    new.status = 'needs_review' and new.record ->> 'duplicateCorrectionReason'
      = 'Its receipts and expenses do not add up to the cash that it says was expected.'
  ) execute function korvel.say_paid_back_again();
