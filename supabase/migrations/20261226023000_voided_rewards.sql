-- Who used points for a sale that was voided has them again.
create index korvel_reward_claims_sale on public.korvel_reward_claims (
  business_id, (snapshot #>> '{posClaim,transactionId}')
) where status = 'redeemed';

create function korvel.return_reward_points() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.korvel_loyalty_entries (
    id, business_id, branch_id, customer_id, program_id, source_loyalty_id, action, points_delta, reason, created_at
  )
  select md5('voided ' || spent.id)::uuid, spent.business_id, spent.branch_id, spent.customer_id, spent.program_id,
    spent.id, 'reversed', -spent.points_delta, 'Voided ' || coalesce(new.receipt_number, 'sale'), now()
  from public.korvel_reward_claims claim join public.korvel_loyalty_entries spent on spent.id = claim.id
  where claim.business_id = new.business_id and claim.status = 'redeemed'
    and claim.snapshot #>> '{posClaim,transactionId}' in (new.idempotency_key, new.local_id)
  on conflict do nothing;
  return null;
end
$$;
create trigger return_reward_points after insert or update of status on public.korvel_transactions
  for each row when (new.status = 'voided') execute function korvel.return_reward_points();
