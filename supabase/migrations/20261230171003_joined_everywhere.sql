-- Who joins by the link of one branch buys in the next one as well. There they were nobody, and were added a second time.

create or replace function korvel.welcome_customer(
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
    customer, p_business_id, null, trim(p_name),
    case when known.id is null then left(nullif(trim(p_phone), ''), 40) end,
    case when known.id is null then left(nullif(trim(p_email), ''), 160) end,
    case when known.id is not null
      then left(concat_ws(', ', nullif(korvel.digits_of(p_phone), ''), nullif(lower(trim(p_email)), '')), 200)
    end,
    case p_kind when 'store_owner' then 'wholesale' else 'retail' end, p_kind, left(trim(p_business_name), 120),
    p_kind = 'store_owner'
  );
  insert into public.korvel_customer_events (id, business_id, branch_id, customer_id, type, title, details, created_at) values (
    gen_random_uuid(), p_business_id, null, customer, 'registered_online', 'Registered Online',
    jsonb_build_object('sameNumberAs', known.id), now()
  );
  insert into public.korvel_customer_passes (id, business_id, branch_id, customer_id, public_token)
  values (gen_random_uuid(), p_business_id, p_branch_id, customer, coalesce(p_pass_token, gen_random_uuid()))
  returning * into pass;
  return pass;
end
$$;

-- A device deletes what it keeps of a customer. Of one whom all branches know, others keep cards that it never saw.
create or replace function korvel.forget_customer() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.korvel_credit_transactions where business_id = old.business_id and customer_id = old.id
    having sum(case type when 'charge' then amount else -amount end) <> 0
  ) and auth.uid() is not null then
    return null;
  end if;
  delete from public.korvel_credit_payment_requests where customer_id = old.id and business_id = old.business_id;
  delete from public.korvel_reward_claims where customer_id = old.id and business_id = old.business_id;
  if old.branch_id is null then
    delete from public.korvel_customer_passes where customer_id = old.id and business_id = old.business_id;
    delete from public.korvel_customer_program_enrollments where customer_id = old.id and business_id = old.business_id;
    delete from public.korvel_memberships where customer_id = old.id and business_id = old.business_id;
    delete from public.korvel_loyalty_entries where customer_id = old.id and business_id = old.business_id;
    delete from public.korvel_credit_accounts where customer_id = old.id and business_id = old.business_id;
  end if;
  return null;
end
$$;
