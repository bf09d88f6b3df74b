-- A till may tell of its refund before the refund itself arrives. That is believed as far as it can be true: a sale that was
-- once said to have paid back more than it took stayed so for ever.
create function korvel.refund_told(p_sale jsonb, p_total numeric) returns numeric
language sql immutable set search_path = '' as $$
  select case when jsonb_typeof(p_sale -> 'refundedTotal') = 'number'
    and (p_sale ->> 'refundedTotal')::numeric between 0 and p_total + 0.011 then (p_sale ->> 'refundedTotal')::numeric end
$$;

create or replace function korvel.add_up_refunds() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  refunded numeric := greatest(
    korvel.refund_told(old.record_payload, new.total), korvel.refund_told(new.record_payload, new.total), (
      select sum(amount) from public.korvel_sale_refunds
      where business_id = new.business_id and transaction_local_id = new.local_id
    )
  );
begin
  if refunded > 0 then
    if new.status <> 'voided' then
      new.status := case when refunded > new.total - 0.005 then 'refunded' else 'partially_refunded' end;
    end if;
    new.record_payload := new.record_payload || jsonb_build_object('refundedTotal', refunded, 'status', new.status);
  elsif new.record_payload ? 'refundedTotal' and korvel.refund_told(new.record_payload, new.total) is null then
    new.record_payload := new.record_payload - 'refundedTotal';
  end if;
  return new;
end
$$;
