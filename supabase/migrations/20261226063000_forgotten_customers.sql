-- What only the cloud keeps of a customer goes with them: pictures of their payments, and codes that were never used.
create function korvel.forget_customer() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  delete from public.korvel_credit_payment_requests where customer_id = old.id and business_id = old.business_id;
  delete from public.korvel_reward_claims where customer_id = old.id and business_id = old.business_id;
  return null;
end
$$;
create trigger forget_customer after delete on public.korvel_customers
  for each row execute function korvel.forget_customer();
