-- A till whose answer got lost asks again: the reward is used up for that sale of that till, and for no other. Another till
-- that has looked up the same code names the same sale.
drop function public.korvel_redeem_customer_program_claim_at_pos;
create function public.korvel_redeem_customer_program_claim_at_pos(
  p_claim_code text, p_transaction_id text default null, p_receipt_number text default null,
  p_processed_by_name text default null, p_device_id text default null
) returns public.korvel_reward_claims language plpgsql security definer set search_path = '' as $$
declare
  claim public.korvel_reward_claims;
  program uuid;
begin
  select * into claim from public.korvel_reward_claims
  where claim_code = upper(trim(p_claim_code)) and branch_id in (select korvel.reward_branches());
  if claim.id is not null then
    perform korvel.hold_claims(claim.customer_id);
    -- Another till may have taken it while this one waited.
    select * into claim from public.korvel_reward_claims where id = claim.id;
    if claim.status = 'redeemed' and claim.snapshot #>> '{posClaim,transactionId}' = p_transaction_id
      and claim.snapshot #>> '{posClaim,deviceId}' is not distinct from p_device_id
    then
      return claim;
    end if;
  end if;
  claim := korvel.staff_claim(p_claim_code);
  program := case when claim.program_type = 'punch' then claim.program_id end;
  if korvel.points_of(claim.customer_id, program) < claim.requirement then
    raise exception 'requirement_not_met';
  end if;
  update public.korvel_reward_claims set
    status = 'redeemed', redeemed_at = now(), updated_at = now(),
    snapshot = snapshot || jsonb_build_object('posClaim', jsonb_strip_nulls(jsonb_build_object(
      'transactionId', p_transaction_id, 'receiptNumber', p_receipt_number, 'processedByUserId', auth.uid(),
      'processedByName', p_processed_by_name, 'processedAt', now(), 'deviceId', p_device_id
    )))
  where id = claim.id returning * into claim;
  if claim.requirement > 0 then
    insert into public.korvel_loyalty_entries (
      id, business_id, branch_id, customer_id, program_id, action, points_delta, reason, metadata, created_at, created_by
    ) values (
      claim.id, claim.business_id, claim.branch_id, claim.customer_id, program, 'redeemed', -claim.requirement,
      'Reward claim ' || claim.claim_code || ': ' || claim.reward_name, jsonb_build_object('claimId', claim.id), now(),
      auth.uid()
    );
  end if;
  return claim;
end
$$;
grant execute on function public.korvel_redeem_customer_program_claim_at_pos to authenticated;
