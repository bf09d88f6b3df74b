-- What a customer's page asks for again, because the answer got lost, happens once.

-- Who joins has one card, under the link that their page has chosen. Of somebody who gave a number that is known here, the number
-- stands in the notes, in the form in which it is looked for: whoever looks for it sees both cards.
drop function korvel.welcome_customer(uuid, uuid, text, text, text, text, text);
create function korvel.welcome_customer(
  p_business_id uuid, p_branch_id uuid, p_name text, p_phone text, p_email text, p_kind text, p_business_name text default null,
  p_pass_token uuid default null
) returns public.korvel_customer_passes language plpgsql security definer set search_path = '' as $$
declare
  customer constant uuid := gen_random_uuid();
  known public.korvel_customers;
  pass public.korvel_customer_passes;
begin
  select * into known from public.korvel_customers other
  where business_id = p_business_id and status = 'active' and (
    length(korvel.digits_of(p_phone)) >= 7 and korvel.digits_of(phone) = korvel.digits_of(p_phone)
    or nullif(lower(trim(p_email)), '') = lower(trim(email))
  ) order by created_at limit 1;
  insert into public.korvel_customers (
    id, business_id, branch_id, customer_name, phone, email, notes, price_tier, customer_kind, business_name,
    distribution_access_enabled
  ) values (
    customer, p_business_id, p_branch_id, trim(p_name),
    case when known.id is null then left(nullif(trim(p_phone), ''), 40) end,
    case when known.id is null then left(nullif(trim(p_email), ''), 160) end,
    case when known.id is not null
      then left(concat_ws(', ', nullif(korvel.digits_of(p_phone), ''), nullif(lower(trim(p_email)), '')), 200)
    end,
    case p_kind when 'store_owner' then 'wholesale' else 'retail' end, p_kind, left(trim(p_business_name), 120),
    p_kind = 'store_owner'
  );
  insert into public.korvel_customer_events (id, business_id, branch_id, customer_id, type, title, details, created_at) values (
    gen_random_uuid(), p_business_id, p_branch_id, customer, 'registered_online', 'Registered Online',
    jsonb_build_object('sameNumberAs', known.id), now()
  );
  insert into public.korvel_customer_passes (id, business_id, branch_id, customer_id, public_token)
  values (gen_random_uuid(), p_business_id, p_branch_id, customer, coalesce(p_pass_token, gen_random_uuid()))
  returning * into pass;
  return pass;
end
$$;

drop function public.korvel_public_register_customer_rewards(uuid, text, text, text, uuid[], text, text);
create function public.korvel_public_register_customer_rewards(
  p_public_token uuid, p_customer_name text, p_email text default null, p_phone text default null,
  p_program_ids uuid[] default '{}', p_membership_payment_method text default null,
  p_membership_payment_reference text default null, p_pass_token uuid default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  portal constant public.korvel_customer_registration_portals := korvel.portal_of(p_public_token);
  pass public.korvel_customer_passes;
  added text[];
begin
  if portal.id is null then
    raise exception 'portal_not_found' using errcode = '42501';
  elsif octet_length(concat(p_customer_name, p_email, p_phone, p_program_ids, p_membership_payment_reference)) > 8192 then
    raise exception 'This is too long.';
  elsif coalesce(trim(p_customer_name), '') = '' or length(p_customer_name) > 120 then
    raise exception 'Enter your name.';
  elsif length(korvel.digits_of(p_phone)) not between 7 and 15 and coalesce(p_email, '') !~ '^[^\s@]{1,64}@[^\s@]+\.[^\s@]+$' then
    raise exception 'Enter your phone number or e-mail address.';
  end if;
  -- One after the other, as they are counted: the first may not have ended yet.
  perform pg_advisory_xact_lock(hashtextextended('registrations of ' || portal.business_id, 0));
  select * into pass from public.korvel_customer_passes
  where public_token = p_pass_token and business_id = portal.business_id and branch_id = portal.branch_id;
  if pass.id is not null then
    return jsonb_build_object('publicPassToken', pass.public_token, 'addedProgramKinds', '[]'::jsonb, 'existingProgramKinds', (
      select coalesce(jsonb_agg(program_type order by program_type), '[]')
      from public.korvel_customer_program_enrollments card join public.korvel_customer_reward_programs program
        on program.business_id = card.business_id and program.id = card.program_id
      where card.business_id = pass.business_id and card.customer_id = pass.customer_id
    ));
  end if;
  perform korvel.count_registration(portal.business_id);
  pass := korvel.welcome_customer(
    portal.business_id, portal.branch_id, p_customer_name, p_phone, p_email, 'regular', null, p_pass_token
  );
  with joined as (
    insert into public.korvel_customer_program_enrollments (
      id, business_id, branch_id, customer_id, program_id, card_number, status, joined_at, payment_method,
      payment_reference, payment_submitted_at
    )
    select gen_random_uuid(), portal.business_id, portal.branch_id, pass.customer_id, program.id, korvel.new_claim_code('ZDR-'),
      case program_type when 'membership' then 'pending_payment' else 'active' end, now(),
      case program_type when 'membership'
        then case p_membership_payment_method when 'qr_payment' then 'qr_payment' else 'counter_cash' end
      end,
      case program_type when 'membership' then left(nullif(trim(p_membership_payment_reference), ''), 80) end,
      case program_type when 'membership' then now() end
    from korvel.open_programs(portal) program where program.id = any(p_program_ids)
    returning program_id
  )
  select array_agg(program_type order by program_type) into added
  from joined join public.korvel_customer_reward_programs program
    on program.business_id = portal.business_id and program.id = program_id;
  -- An old poster fills no customer book once the shop gives its cards at the counter alone.
  if added is null then
    raise exception 'Choose at least one card.';
  end if;
  return jsonb_build_object(
    'publicPassToken', pass.public_token, 'addedProgramKinds', to_jsonb(added), 'existingProgramKinds', '[]'::jsonb
  );
end
$$;
grant execute on function public.korvel_public_register_customer_rewards to anon, authenticated;

-- A transfer has one number, and takes its money off the utang once. Who announces the same cash twice comes once.
create or replace function public.korvel_public_submit_credit_payment(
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
  where business_id = pass.business_id and customer_id = pass.customer_id and branch_id = pass.branch_id for update;
  select * into request from public.korvel_credit_payment_requests
  where business_id = account.business_id and credit_account_id = account.id and payment_method = p_payment_method
    and case p_payment_method when 'counter_cash' then status = 'pending' and amount = round(p_amount, 2)
      else status <> 'rejected' and payment_reference = left(trim(p_payment_reference), 80) end
  order by created_at limit 1;
  if request.amount = round(p_amount, 2) then
    return jsonb_build_object('id', request.id, 'status', request.status, 'amount', request.amount);
  elsif request.id is not null then
    raise exception 'payment_known';
  end if;
  select coalesce(sum(amount), 0) as amount, count(*) as count into waiting
  from public.korvel_credit_payment_requests
  where business_id = account.business_id and credit_account_id = account.id and status = 'pending';
  if p_amount is null or p_amount <= 0 or round(p_amount, 2) + waiting.amount > korvel.owed_on(account) then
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
