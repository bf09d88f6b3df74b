-- Whoever minds the shop hears of a payment that a customer reports: devices follow what happens with customers.
create function korvel.tell_of_payment() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  insert into public.korvel_customer_events (id, business_id, branch_id, customer_id, type, title, details, created_at)
  values (
    gen_random_uuid(), new.business_id, new.branch_id, new.customer_id, 'payment_reported', 'Reported a payment',
    jsonb_build_object('amount', new.amount, 'requestId', new.id), new.created_at
  );
  return null;
end
$$;
create trigger tell_of_payment after insert on public.korvel_credit_payment_requests
  for each row execute function korvel.tell_of_payment();
