-- Who takes a payment of utang, or takes a charge back, makes a debt smaller: beside the name that the device gives stands
-- through whose login it came. What was sold on utang, its receipt explains.
alter table public.korvel_credit_transactions add column sent_by jsonb;

create function korvel.sign_utang() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.sent_by := case when new.type <> 'charge' then korvel.sender_in(new.business_id, new.branch_id) end;
  return new;
end
$$;
create trigger sign_utang before insert on public.korvel_credit_transactions
  for each row when (auth.uid() is not null) execute function korvel.sign_utang();
