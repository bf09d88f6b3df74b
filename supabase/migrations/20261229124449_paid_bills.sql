-- A bill that two devices have paid apart from each other says how its money left, as the first one told it.
create function korvel.keep_first_payment() returns trigger language plpgsql set search_path = '' as $$
declare
  told constant text[] := '{paidBy,paymentMethod,cashSource,paymentNotes,remittanceDeductionId}';
begin
  new.paid_at := old.paid_at;
  new.status := old.status;
  new.metadata := (new.metadata - told) || (
    select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(old.metadata) where key = any(told)
  );
  return new;
end
$$;
create trigger keep_first_payment before update on public.korvel_bills
  for each row when (old.paid_at is not null) execute function korvel.keep_first_payment();
