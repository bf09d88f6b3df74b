-- "found" is a word of the language itself: no reward of a card could be claimed.
create or replace function korvel.claim_card_reward(p_card public.korvel_customer_program_enrollments, p_item_id text)
returns public.korvel_reward_claims language plpgsql set search_path = '' as $$
declare
  program public.korvel_customer_reward_programs;
  item jsonb;
  needed numeric;
  months numeric;
  claim public.korvel_reward_claims;
begin
  perform korvel.hold_claims(p_card.customer_id);
  select * into program from public.korvel_customer_reward_programs
  where id = p_card.program_id and business_id = p_card.business_id and status = 'active';
  if program.id is null or p_card.status <> 'active'
    or p_card.expires_at < (now() at time zone 'Asia/Manila')::date
  then
    raise exception 'program_not_active' using errcode = '42501';
  end if;
  select reward into item from jsonb_path_query(program.configuration, 'lax $.catalog[*]') reward
  where reward ->> 'id' = p_item_id and coalesce((reward ->> 'active')::boolean, false) limit 1;
  if item is null then
    raise exception 'reward_not_available' using errcode = '42501';
  end if;
  needed := case when program.program_type = 'membership' then 0 else coalesce((item ->> 'requirement')::numeric, 0) end;
  if needed > korvel.free_points(p_card.customer_id, case when program.program_type = 'punch' then program.id end) then
    raise exception 'requirement_not_met';
  end if;
  if program.program_type = 'membership' then
    months := (item #>> '{membershipDurationRequirement,value}')::numeric
      * case item #>> '{membershipDurationRequirement,unit}' when 'years' then 12 when 'weeks' then 0.25 else 1 end;
    if months > coalesce((p_card.plan ->> 'durationMonths')::numeric, (program.configuration ->> 'validityMonths')::numeric, 12)
    then
      raise exception 'membership_duration_requirement_not_met';
    elsif item ->> 'usage' = 'monthly' and korvel.uses_of(p_card.id, p_item_id, 'month') then
      raise exception 'monthly_benefit_already_used';
    elsif item ->> 'usage' = 'annually' and korvel.uses_of(p_card.id, p_item_id, 'year') then
      raise exception 'annual_benefit_already_used';
    elsif item ->> 'usage' = 'once' and korvel.uses_of(p_card.id, p_item_id, null) then
      raise exception 'benefit_already_used';
    end if;
  end if;
  insert into public.korvel_reward_claims (
    business_id, branch_id, customer_id, enrollment_id, program_id, program_type, item_id, reward_name, reward_type,
    claim_code, status, requirement, snapshot, expires_at
  ) values (
    p_card.business_id, p_card.branch_id, p_card.customer_id, p_card.id, program.id, program.program_type, p_item_id,
    coalesce(item ->> 'name', 'Reward'), coalesce(item ->> 'rewardType', 'product'), korvel.new_claim_code('VAL-'),
    'pending', needed, item, now() + interval '30 minutes'
  ) returning * into claim;
  return claim;
end
$$;
