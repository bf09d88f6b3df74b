-- Rewards are taken online: a code is given out and taken once, whatever the tills know.

create function korvel.points_of(p_customer_id uuid, p_program_id uuid default null) returns numeric
language sql stable set search_path = '' as $$
  select coalesce(sum(points_delta), 0) from public.korvel_loyalty_entries
  where customer_id = p_customer_id and program_id is not distinct from p_program_id
$$;

create function korvel.is_open(claim public.korvel_reward_claims) returns boolean
language sql stable set search_path = '' as $$
  select claim.status = 'pending' and claim.expires_at > now()
$$;

-- What a card holds, without what an open claim has reserved.
create function korvel.free_points(p_customer_id uuid, p_program_id uuid default null) returns numeric
language sql stable set search_path = '' as $$
  select korvel.points_of(p_customer_id, p_program_id) - coalesce((
    select sum(requirement) from public.korvel_reward_claims claim
    where customer_id = p_customer_id and korvel.is_open(claim)
      and case when program_type = 'punch' then program_id end is not distinct from p_program_id
  ), 0)
$$;

create function korvel.hold_claims(p_customer_id uuid) returns void language sql set search_path = '' as $$
  select pg_advisory_xact_lock(hashtextextended('claims of ' || p_customer_id, 0))
$$;

create function korvel.new_claim_code(p_prefix text) returns text language sql volatile set search_path = '' as $$
  select p_prefix || upper(substr(replace(gen_random_uuid()::text, '-', ''), 1, 12))
$$;

-- Months and years go by the calendar of the Philippines.
create function korvel.uses_of(p_enrollment_id uuid, p_item_id text, p_unit text) returns boolean
language sql stable set search_path = '' as $$
  select exists (
    select from public.korvel_reward_claims claim
    where enrollment_id = p_enrollment_id and item_id = p_item_id and (status = 'redeemed' or korvel.is_open(claim))
      and (p_unit is null or date_trunc(p_unit, created_at at time zone 'Asia/Manila')
        = date_trunc(p_unit, now() at time zone 'Asia/Manila'))
  )
$$;

create function korvel.claim_card_reward(p_card public.korvel_customer_program_enrollments, p_item_id text)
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
  select found into item from jsonb_path_query(program.configuration, 'lax $.catalog[*]') found
  where found ->> 'id' = p_item_id and coalesce((found ->> 'active')::boolean, false) limit 1;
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

-- The branches whose rewards the caller hands out.
create function korvel.reward_branches() returns setof uuid language sql stable set search_path = '' as $$
  select korvel.branches_with_right(
    '{loyalty.manage,pos.use}', '{owner,super_admin,branch_sales_manager,cashier,customer_service}'
  )
$$;

create function public.korvel_redeem_customer_program_reward_at_pos(p_enrollment_id uuid, p_catalog_item_id text)
returns public.korvel_reward_claims language plpgsql security definer set search_path = '' as $$
declare
  card public.korvel_customer_program_enrollments;
begin
  select * into card from public.korvel_customer_program_enrollments
  where id = p_enrollment_id and branch_id in (select korvel.reward_branches());
  if card.id is null then
    raise exception 'branch_access_denied' using errcode = '42501';
  end if;
  return korvel.claim_card_reward(card, p_catalog_item_id);
end
$$;

create function korvel.staff_claim(p_claim_code text) returns public.korvel_reward_claims
language plpgsql set search_path = '' as $$
declare
  claim public.korvel_reward_claims;
begin
  select * into claim from public.korvel_reward_claims where claim_code = upper(trim(p_claim_code));
  -- To others a code that exists looks like one that does not.
  if claim.id is null or claim.business_id not in (select korvel.readable_businesses()) then
    raise exception 'claim_not_found' using errcode = '42501';
  elsif claim.branch_id not in (select korvel.reward_branches()) then
    raise exception 'branch_access_denied' using errcode = '42501';
  elsif claim.status <> 'pending' then
    raise exception 'claim_not_pending';
  elsif claim.expires_at <= now() then
    raise exception 'claim_expired';
  end if;
  return claim;
end
$$;

create function public.korvel_preview_customer_program_claim(p_claim_code text) returns public.korvel_reward_claims
language sql stable security definer set search_path = '' as $$
  select korvel.staff_claim(p_claim_code)
$$;

create function public.korvel_redeem_customer_program_claim_at_pos(
  p_claim_code text, p_transaction_id text default null, p_receipt_number text default null,
  p_processed_by_name text default null
) returns public.korvel_reward_claims language plpgsql security definer set search_path = '' as $$
declare
  claim public.korvel_reward_claims := korvel.staff_claim(p_claim_code);
  program constant uuid := case when claim.program_type = 'punch' then claim.program_id end;
begin
  perform korvel.hold_claims(claim.customer_id);
  -- Another till may have taken it while this one waited.
  claim := korvel.staff_claim(p_claim_code);
  if korvel.points_of(claim.customer_id, program) < claim.requirement then
    raise exception 'requirement_not_met';
  end if;
  update public.korvel_reward_claims set
    status = 'redeemed', redeemed_at = now(), updated_at = now(),
    snapshot = snapshot || jsonb_build_object('posClaim', jsonb_strip_nulls(jsonb_build_object(
      'transactionId', p_transaction_id, 'receiptNumber', p_receipt_number, 'processedByUserId', auth.uid(),
      'processedByName', p_processed_by_name, 'processedAt', now()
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

grant execute on function
  public.korvel_redeem_customer_program_reward_at_pos, public.korvel_preview_customer_program_claim,
  public.korvel_redeem_customer_program_claim_at_pos
to authenticated;
grant execute on function korvel.points_of to authenticated;

-- The customer's own page. It needs no sign-in: it knows the token, which is random.

create function korvel.pass_of(p_token uuid) returns public.korvel_customer_passes
language sql stable set search_path = '' as $$
  select pass from public.korvel_customer_passes pass
  join public.korvel_customers customer on customer.id = pass.customer_id and customer.business_id = pass.business_id
  where pass.public_token = p_token and customer.status = 'active'
$$;

create function korvel.require_pass(p_token uuid) returns public.korvel_customer_passes
language plpgsql stable set search_path = '' as $$
declare
  pass public.korvel_customer_passes := korvel.pass_of(p_token);
begin
  if pass.id is null then
    raise exception 'pass_not_found' using errcode = '42501';
  end if;
  return pass;
end
$$;

-- "Nena Cruz" is "Nena C." to whoever looks over a shoulder.
create function korvel.public_label(p_name text) returns text language sql immutable set search_path = '' as $$
  select coalesce(
    words[1] || case when cardinality(words) > 1 then ' ' || upper(left(words[cardinality(words)], 1)) || '.' else '' end,
    'Customer'
  ) from (select array_remove(regexp_split_to_array(trim(p_name), '\s+'), '') as words) split
$$;

create function korvel.public_claims(p_customer_id uuid, p_enrollment_id uuid) returns jsonb
language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'id', id, 'program_id', program_id, 'program_type', program_type, 'reward_name', reward_name,
    'reward_type', reward_type, 'claim_code', claim_code, 'requirement', requirement, 'points_cost', requirement,
    'status', case when status = 'pending' and expires_at <= now() then 'expired' else status end,
    'created_at', created_at, 'expires_at', expires_at
  ) order by created_at desc), '[]')
  from (
    select * from public.korvel_reward_claims
    where customer_id = p_customer_id and enrollment_id is not distinct from p_enrollment_id
    order by created_at desc limit 20
  ) newest
$$;

create function public.korvel_public_loyalty_lookup(p_public_token uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'business_name', business.business_name, 'business_vertical', business.business_vertical,
    'public_label', korvel.public_label(customer.customer_name),
    'customer_kind', customer.customer_kind,
    'points_balance', greatest(0, korvel.points_of(customer.id)),
    'available_to_claim', greatest(0, korvel.free_points(customer.id)),
    'updated_at', now(),
    'rewards', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', reward.id, 'reward_type', reward_type, 'reward_name', reward_name, 'description', description,
        'points_cost', points_cost, 'cash_value', cash_value, 'reference_label', reference_label,
        'claimable', points_cost <= korvel.free_points(customer.id)
      ) order by points_cost, reward_name), '[]')
      from public.korvel_loyalty_rewards reward
      where reward.business_id = pass.business_id and reward.status = 'active'
        and (reward.branch_id is null or reward.branch_id = pass.branch_id)
    ),
    'claims', korvel.public_claims(customer.id, null)
  )
  from korvel.pass_of(p_public_token) pass
  join public.korvel_customers customer on customer.id = pass.customer_id
  join public.korvel_businesses business on business.id = pass.business_id
$$;

create function public.korvel_public_customer_value_card_lookup(p_public_token uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('programs', coalesce(jsonb_agg(jsonb_build_object(
    'id', program.id, 'kind', program.program_type, 'name', program.program_name, 'card_number', card.card_number,
    'status', card.status, 'joined_at', card.joined_at, 'expires_at', card.expires_at,
    'configuration', program.configuration,
    'current_value', greatest(0, case program.program_type
      when 'points' then korvel.points_of(card.customer_id)
      when 'punch' then korvel.points_of(card.customer_id, program.id) else 0 end),
    'membership_plan_id', card.plan ->> 'id', 'membership_plan_label', card.plan ->> 'label',
    'membership_plan_price', card.plan -> 'price', 'membership_duration_value', card.plan -> 'durationMonths',
    'membership_duration_unit', case when card.plan ? 'durationMonths' then 'months' end,
    'requested_membership_plan_id', card.requested_plan ->> 'id',
    'requested_membership_plan_label', card.requested_plan ->> 'label',
    'membership_plan_requested_at', card.membership_plan_requested_at,
    'claims', korvel.public_claims(card.customer_id, card.id)
  ) order by program.program_type), '[]'))
  from korvel.pass_of(p_public_token) pass
  join public.korvel_customer_program_enrollments card
    on card.customer_id = pass.customer_id and card.branch_id = pass.branch_id and card.status <> 'declined'
  join public.korvel_customer_reward_programs program on program.id = card.program_id and program.status = 'active'
$$;

create function korvel.owed_on(p_account_id uuid) returns numeric language sql stable set search_path = '' as $$
  select coalesce(sum(case type when 'charge' then amount else -amount end), 0)
  from public.korvel_credit_transactions where credit_account_id = p_account_id
$$;

create function korvel.wallet_of(p_branch_id uuid, p_key text) returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object(
    p_key, coalesce((record ->> 'enabled')::boolean, true)
      and (coalesce(record ->> 'qrImageUri', '') ~* '^(data:image/|https:)' or coalesce(record ->> 'accountNumber', '') <> ''),
    p_key || '_account_name', record ->> 'accountName', p_key || '_account_number', record ->> 'accountNumber',
    p_key || '_notes', record ->> 'notes',
    p_key || '_qr_image', case when record ->> 'qrImageUri' ~* '^(data:image/|https:)' then record ->> 'qrImageUri' end
  )
  from public.korvel_payment_settings where branch_id = p_branch_id and record ->> 'key' = p_key
$$;

create function public.korvel_public_customer_credit_lookup(p_public_token uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'account', jsonb_build_object(
      'id', account.id, 'balance', korvel.owed_on(account.id), 'credit_limit', account.credit_limit,
      'due_date', account.due_date, 'updated_at', account.updated_at,
      'payment_options', jsonb_build_object('counter_cash', true)
        || coalesce(korvel.wallet_of(account.branch_id, 'gcash'), '{}') || coalesce(korvel.wallet_of(account.branch_id, 'maya'), '{}')
    ),
    'updated_at', now(),
    'transactions', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'type', case type when 'charge' then 'charge' else 'payment' end, 'amount', amount,
        'description', description, 'created_at', created_at, 'payment_method', payment_method,
        'reference_number', reference_number, 'occurred_on', occurred_on, 'location', location
      ) order by created_at desc), '[]')
      from (
        select * from public.korvel_credit_transactions where credit_account_id = account.id
        order by created_at desc limit 100
      ) line
    ),
    'payment_requests', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'amount', amount, 'payment_method', payment_method, 'payment_reference', payment_reference,
        'status', status, 'review_note', review_note, 'created_at', created_at, 'reviewed_at', reviewed_at
      ) order by created_at desc), '[]')
      from (
        select * from public.korvel_credit_payment_requests where credit_account_id = account.id
        order by created_at desc limit 20
      ) request
    )
  )
  from korvel.pass_of(p_public_token) pass
  join public.korvel_credit_accounts account
    on account.customer_id = pass.customer_id and account.branch_id = pass.branch_id
$$;

create function public.korvel_public_submit_credit_payment(
  p_public_token uuid, p_amount numeric, p_payment_method text, p_payment_reference text default null,
  p_proof_data_url text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  pass constant public.korvel_customer_passes := korvel.require_pass(p_public_token);
  account public.korvel_credit_accounts;
  waiting record;
  request public.korvel_credit_payment_requests;
begin
  select * into account from public.korvel_credit_accounts
  where customer_id = pass.customer_id and branch_id = pass.branch_id for update;
  select coalesce(sum(amount), 0) as amount, count(*) as count into waiting
  from public.korvel_credit_payment_requests where credit_account_id = account.id and status = 'pending';
  if p_amount is null or p_amount <= 0 or round(p_amount, 2) + waiting.amount > korvel.owed_on(account.id) then
    raise exception 'payment_amount_invalid';
  elsif waiting.count >= 5 then
    raise exception 'Your earlier payments are still being checked.';
  elsif p_payment_method in ('gcash', 'maya') then
    if coalesce(trim(p_payment_reference), '') = '' or p_proof_data_url is null then
      raise exception 'proof_required';
    end if;
  elsif p_payment_method is distinct from 'counter_cash' then
    raise exception 'payment_method_invalid';
  end if;
  if p_proof_data_url is not null
    and (p_proof_data_url !~ '^data:image/(jpeg|png|webp);base64,[A-Za-z0-9+/=]+$' or length(p_proof_data_url) > 2100000)
  then
    raise exception 'proof_invalid';
  end if;
  insert into public.korvel_credit_payment_requests (
    business_id, branch_id, customer_id, credit_account_id, amount, payment_method, payment_reference, proof_data_url, status
  ) values (
    account.business_id, account.branch_id, account.customer_id, account.id, round(p_amount, 2), p_payment_method,
    left(trim(p_payment_reference), 80), p_proof_data_url, 'pending'
  ) returning * into request;
  return jsonb_build_object('id', request.id, 'status', request.status, 'amount', request.amount);
end
$$;

create function public.korvel_public_claim_customer_program_reward(
  p_public_token uuid, p_program_id uuid, p_catalog_item_id text
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  pass constant public.korvel_customer_passes := korvel.require_pass(p_public_token);
  card public.korvel_customer_program_enrollments;
begin
  select * into card from public.korvel_customer_program_enrollments
  where customer_id = pass.customer_id and program_id = p_program_id;
  return to_jsonb(korvel.claim_card_reward(card, p_catalog_item_id)) - '{business_id,branch_id,customer_id,snapshot}'::text[];
end
$$;

create function public.korvel_public_claim_loyalty_reward(p_public_token uuid, p_reward_id uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  pass constant public.korvel_customer_passes := korvel.require_pass(p_public_token);
  reward public.korvel_loyalty_rewards;
  claim public.korvel_reward_claims;
begin
  perform korvel.hold_claims(pass.customer_id);
  select * into reward from public.korvel_loyalty_rewards
  where id = p_reward_id and business_id = pass.business_id and status = 'active'
    and (branch_id is null or branch_id = pass.branch_id);
  if reward.id is null then
    raise exception 'reward_not_available' using errcode = '42501';
  elsif reward.points_cost > korvel.free_points(pass.customer_id) then
    raise exception 'not_enough_points';
  end if;
  insert into public.korvel_reward_claims (
    business_id, branch_id, customer_id, reward_id, reward_name, reward_type, claim_code, status, requirement, expires_at
  ) values (
    pass.business_id, pass.branch_id, pass.customer_id, reward.id, reward.reward_name, reward.reward_type,
    korvel.new_claim_code('PTS-'), 'pending', reward.points_cost, now() + interval '30 minutes'
  ) returning * into claim;
  return to_jsonb(claim) - '{business_id,branch_id,customer_id,snapshot}'::text[]
    || jsonb_build_object('points_cost', claim.requirement, 'remaining_points', korvel.free_points(pass.customer_id));
end
$$;

-- The payment of an approved request is entered here, with its money for the drawer: once, whoever approves it where.
create function public.korvel_review_customer_credit_payment(
  p_business_id uuid, p_branch_id uuid, p_request_id uuid, p_decision text, p_review_note text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  request public.korvel_credit_payment_requests;
  payer text;
  method text;
  line uuid := gen_random_uuid();
begin
  select * into request from public.korvel_credit_payment_requests
  where id = p_request_id and business_id = p_business_id and branch_id = p_branch_id
    and branch_id in (
      select korvel.branches_with_right('{credit.manage}', '{owner,super_admin,branch_sales_manager,cashier}')
    )
  for update;
  if request.id is null then
    raise exception 'You may not review this payment.' using errcode = '42501';
  elsif p_decision not in ('approved', 'rejected') then
    raise exception 'A payment is approved or rejected.' using errcode = '22023';
  elsif request.status <> 'pending' then
    return jsonb_build_object('id', request.id, 'status', request.status);
  end if;
  if p_decision = 'approved' then
    perform from public.korvel_credit_accounts where id = request.credit_account_id for update;
    if request.amount > korvel.owed_on(request.credit_account_id) then
      raise exception 'The customer owes less than that by now. Enter the payment by hand.';
    end if;
    select customer_name into payer from public.korvel_customers where id = request.customer_id;
    method := case request.payment_method when 'counter_cash' then 'cash' else request.payment_method end;
    insert into public.korvel_drawer_collections (
      id, business_id, branch_id, source_type, source_id, label, payment_method, amount, created_by, created_at
    ) values (
      line, request.business_id, request.branch_id, 'credit_payment', request.credit_account_id,
      'Credit payment — ' || coalesce(payer, 'Customer'), method, request.amount, auth.uid(), now()
    );
    insert into public.korvel_credit_transactions (
      id, business_id, branch_id, credit_account_id, customer_id, type, amount, description, payment_method, payment_notes,
      source_type, source_id, reference_number, remittance_collection_id, created_at, created_by
    )
    select line, request.business_id, request.branch_id, request.credit_account_id, request.customer_id, 'payment',
      request.amount, note, method, note, 'manual', request.id, request.payment_reference, line, now(), auth.uid()
    from (values (
      case request.payment_method when 'gcash' then 'GCash' when 'maya' then 'Maya' else 'Counter' end
        || ' payment confirmed' || coalesce(' · Ref ' || request.payment_reference, '')
    )) confirmed(note);
  end if;
  update public.korvel_credit_payment_requests set
    status = p_decision, review_note = left(nullif(trim(p_review_note), ''), 400), reviewed_at = now(),
    linked_credit_transaction_id = case when p_decision = 'approved' then line end
  where id = request.id;
  return jsonb_build_object('id', request.id, 'status', p_decision);
end
$$;
grant execute on function public.korvel_review_customer_credit_payment to authenticated;

-- Joining the cards of a branch by its link.

create function korvel.open_programs(p_portal public.korvel_customer_registration_portals)
returns setof public.korvel_customer_reward_programs language sql stable set search_path = '' as $$
  select * from public.korvel_customer_reward_programs
  where branch_id = p_portal.branch_id and status = 'active' and public_registration_enabled
$$;

create function korvel.portal_of(p_token uuid) returns public.korvel_customer_registration_portals
language sql stable set search_path = '' as $$
  select portal from public.korvel_customer_registration_portals portal where public_token = p_token and status = 'active'
$$;

create function public.korvel_public_reward_registration_lookup(p_public_token uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'businessName', business.business_name, 'businessVertical', business.business_vertical,
    'programs', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'kind', program_type, 'name', program_name, 'configuration', configuration
      ) order by program_type), '[]') from korvel.open_programs(portal)
    )
  )
  from korvel.portal_of(p_public_token) portal
  join public.korvel_businesses business on business.id = portal.business_id
$$;

create function korvel.digits_of(p_phone text) returns text language sql immutable set search_path = '' as $$
  select regexp_replace(regexp_replace(coalesce(p_phone, ''), '\D', '', 'g'), '^63(?=\d{10}$)', '0')
$$;

create function public.korvel_public_register_customer_rewards(
  p_public_token uuid, p_customer_name text, p_email text default null, p_phone text default null,
  p_program_ids uuid[] default '{}', p_membership_payment_method text default null,
  p_membership_payment_reference text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  portal constant public.korvel_customer_registration_portals := korvel.portal_of(p_public_token);
  customer constant uuid := gen_random_uuid();
  token constant uuid := gen_random_uuid();
  added text[];
  known uuid;
begin
  if portal.id is null then
    raise exception 'portal_not_found' using errcode = '42501';
  elsif coalesce(trim(p_customer_name), '') = '' or length(p_customer_name) > 120 then
    raise exception 'Enter your name.';
  elsif length(korvel.digits_of(p_phone)) not between 7 and 15 and coalesce(p_email, '') !~ '^[^\s@]{1,64}@[^\s@]+\.[^\s@]+$' then
    raise exception 'Enter your phone number or e-mail address.';
  end if;
  perform pg_advisory_xact_lock(hashtextextended('registrations of ' || portal.branch_id, 0));
  if (
    select count(*) >= 60 from public.korvel_customer_events
    where business_id = portal.business_id and type in ('registered_online', 'registered_again')
      and created_at > now() - interval '1 hour'
  ) then
    raise exception 'Too many people are joining right now. Please ask at the counter.';
  end if;
  select id into known from public.korvel_customers customer
  where business_id = portal.business_id and status = 'active' and (
    length(korvel.digits_of(p_phone)) >= 7 and korvel.digits_of(phone) = korvel.digits_of(p_phone)
    or nullif(lower(trim(p_email)), '') = lower(trim(email))
  ) limit 1;
  if known is not null then
    -- Whoever types another's number must not get that person's card: they are handed theirs at the counter.
    insert into public.korvel_customer_events (id, business_id, branch_id, customer_id, type, title, created_at)
    values (gen_random_uuid(), portal.business_id, portal.branch_id, known, 'registered_again', 'Asked for a card online', now());
    return jsonb_build_object('publicPassToken', null, 'addedProgramKinds', '[]'::jsonb, 'isOnFile', true);
  end if;
  insert into public.korvel_customers (
    id, business_id, branch_id, customer_name, phone, email, price_tier, customer_kind
  ) values (
    customer, portal.business_id, portal.branch_id, trim(p_customer_name), left(nullif(trim(p_phone), ''), 40),
    left(nullif(trim(p_email), ''), 160), 'retail', 'regular'
  );
  insert into public.korvel_customer_events (id, business_id, branch_id, customer_id, type, title, created_at)
  values (gen_random_uuid(), portal.business_id, portal.branch_id, customer, 'registered_online', 'Registered Online', now());
  insert into public.korvel_customer_passes (id, business_id, branch_id, customer_id, public_token)
  values (gen_random_uuid(), portal.business_id, portal.branch_id, customer, token);
  with joined as (
    insert into public.korvel_customer_program_enrollments (
      id, business_id, branch_id, customer_id, program_id, card_number, status, joined_at, payment_method,
      payment_reference, payment_submitted_at
    )
    select gen_random_uuid(), portal.business_id, portal.branch_id, customer, program.id, korvel.new_claim_code('ZDR-'),
      case program_type when 'membership' then 'pending_payment' else 'active' end, now(),
      case program_type when 'membership' then coalesce(p_membership_payment_method, 'counter_cash') end,
      case program_type when 'membership' then left(nullif(trim(p_membership_payment_reference), ''), 80) end,
      case program_type when 'membership' then now() end
    from korvel.open_programs(portal) program where program.id = any(p_program_ids)
    returning program_id
  )
  select array_agg(program_type order by program_type) into added
  from joined join public.korvel_customer_reward_programs program on program.id = program_id;
  return jsonb_build_object(
    'publicPassToken', token, 'addedProgramKinds', coalesce(to_jsonb(added), '[]'), 'existingProgramKinds', '[]'::jsonb
  );
end
$$;

create function public.korvel_public_choose_membership_plan(
  p_public_token uuid, p_program_id uuid, p_plan_id text, p_payment_method text, p_payment_reference text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  pass constant public.korvel_customer_passes := korvel.require_pass(p_public_token);
  chosen jsonb;
begin
  select plan into chosen
  from public.korvel_customer_reward_programs program, jsonb_path_query(configuration, 'lax $.plans[*]') plan
  where program.id = p_program_id and program.branch_id = pass.branch_id and status = 'active'
    and program_type = 'membership' and plan ->> 'id' = p_plan_id limit 1;
  if chosen is null then
    raise exception 'membership_plan_not_available' using errcode = '42501';
  elsif p_payment_method = 'qr_payment' and coalesce(trim(p_payment_reference), '') = '' then
    raise exception 'membership_payment_reference_required';
  end if;
  update public.korvel_customer_program_enrollments set
    requested_plan = chosen, membership_plan_requested_at = now(), updated_at = now(), payment_submitted_at = now(),
    payment_method = case p_payment_method when 'qr_payment' then 'qr_payment' else 'counter_cash' end,
    payment_reference = left(nullif(trim(p_payment_reference), ''), 80)
  where customer_id = pass.customer_id and program_id = p_program_id;
  if not found then
    raise exception 'membership_plan_not_available' using errcode = '42501';
  end if;
  return jsonb_build_object('plan', chosen);
end
$$;

grant execute on function
  public.korvel_public_loyalty_lookup, public.korvel_public_customer_value_card_lookup,
  public.korvel_public_customer_credit_lookup, public.korvel_public_submit_credit_payment,
  public.korvel_public_claim_customer_program_reward, public.korvel_public_claim_loyalty_reward,
  public.korvel_public_reward_registration_lookup, public.korvel_public_register_customer_rewards,
  public.korvel_public_choose_membership_plan
to anon, authenticated;
