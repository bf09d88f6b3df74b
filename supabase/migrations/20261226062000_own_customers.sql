-- Whoever has worked in a shop knows the ids of its customers, and anybody may open a business. What is written there must
-- not count for the customers of another: neither as points on their pass, nor as a payment of their utang.
create function korvel.keep_to_own_customers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.korvel_customers where id = new.customer_id and business_id <> new.business_id
  ) or exists (
    select from public.korvel_credit_accounts
    where id = (to_jsonb(new) ->> 'credit_account_id')::uuid and business_id <> new.business_id
  ) then
    raise exception 'This customer belongs to another business.' using errcode = '42501';
  end if;
  return new;
end
$$;

do $$
declare
  name text;
begin
  foreach name in array array[
    'korvel_credit_accounts', 'korvel_credit_transactions', 'korvel_loyalty_entries', 'korvel_customer_program_enrollments',
    'korvel_customer_passes', 'korvel_memberships', 'korvel_customer_events'
  ] loop
    execute format(
      'create trigger keep_to_own_customers before insert or update of customer_id on public.%I
         for each row execute function korvel.keep_to_own_customers()', name
    );
  end loop;
end
$$;

-- A pass needs no sign-in: whoever holds one could fill the cloud with codes that cost nothing.
create function korvel.limit_claims() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if (
    select count(*) >= 10 from public.korvel_reward_claims claim
    where customer_id = new.customer_id and korvel.is_open(claim)
  ) then
    raise exception 'Use the codes that you have first.';
  end if;
  return new;
end
$$;
create trigger limit_claims before insert on public.korvel_reward_claims
  for each row execute function korvel.limit_claims();
