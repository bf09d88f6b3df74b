-- Points that bought a discount are there again when all that it was for was paid back, as after a void. What they have bought
-- for nothing is not among the goods that a refund takes back.
create or replace function korvel.return_reward_points() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.korvel_loyalty_entries (
    id, business_id, branch_id, customer_id, program_id, source_loyalty_id, action, points_delta, reason, created_at
  )
  select md5('voided ' || spent.id)::uuid, spent.business_id, spent.branch_id, spent.customer_id, spent.program_id,
    spent.id, 'reversed', -spent.points_delta,
    case new.status when 'voided' then 'Voided ' else 'Refunded ' end || coalesce(new.receipt_number, 'sale'), now()
  from public.korvel_reward_claims claim join public.korvel_loyalty_entries spent on spent.id = claim.id
  where claim.business_id = new.business_id and claim.status = 'redeemed'
    and claim.snapshot #>> '{posClaim,transactionId}' in (new.idempotency_key, new.local_id)
    and (new.status = 'voided' or claim.reward_type in ('discount', 'cash'))
  on conflict do nothing;
  return null;
end
$$;
drop trigger return_reward_points on public.korvel_transactions;
create trigger return_reward_points after insert on public.korvel_transactions
  for each row when (new.status in ('voided', 'refunded')) execute function korvel.return_reward_points();
create trigger return_reward_points_of_changed after update on public.korvel_transactions
  for each row when (new.status in ('voided', 'refunded') and old.status <> new.status)
  execute function korvel.return_reward_points();
