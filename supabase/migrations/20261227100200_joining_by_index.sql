-- Anybody may open a shop's page for new members, or their own card. For each, all customers and all that had ever happened with
-- them were read, of every shop.
create index on public.korvel_customer_events (business_id, created_at)
  where type in ('registered_online', 'registered_again');
create index on public.korvel_customers (business_id, korvel.digits_of(phone));
create index on public.korvel_customers (business_id, lower(trim(email)));
create index on public.korvel_credit_payment_requests (credit_account_id);
create index on public.korvel_credit_payment_requests (customer_id);
