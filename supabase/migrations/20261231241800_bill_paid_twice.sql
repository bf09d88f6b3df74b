-- Of a bill that two devices have paid apart from each other, a payment that both tell of stands as the first one told it; one that
-- only one of them knows is there as well: that money has left, too.
create or replace function korvel.keep_first_payment() returns trigger language plpgsql set search_path = '' as $$
declare
  told constant text[] := '{paidBy,paymentMethod,cashSource,paymentNotes,remittanceDeductionId}';
begin
  new.paid_at := old.paid_at;
  new.status := old.status;
  new.metadata := (new.metadata - told) || (
    select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(old.metadata) where key = any(told)
  );
  if jsonb_typeof(new.metadata -> 'entries') = 'array' and jsonb_typeof(old.metadata -> 'entries') = 'array' then
    new.metadata := jsonb_set(new.metadata, '{entries}', (
      select coalesce(jsonb_agg(coalesce(known.item, given.item) order by given.place), '[]')
      from korvel.items_of(new.metadata -> 'entries') given left join korvel.items_of(old.metadata -> 'entries') known using (id)
    ));
  end if;
  return new;
end
$$;
