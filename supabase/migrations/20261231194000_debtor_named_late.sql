-- A debt may arrive before its sale. Whoever had been deleted meanwhile is back without a name until the receipt tells it.
create function korvel.name_debtor() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_customers set customer_name = new.record_payload ->> 'customerName'
  where business_id = new.business_id and id = korvel.uuid_or_null(new.customer_id) and customer_name = 'Customer';
  return null;
end
$$;
create trigger name_debtor after insert on public.korvel_transactions for each row
  when (new.customer_id is not null and new.record_payload ->> 'customerName' <> '') execute function korvel.name_debtor();
