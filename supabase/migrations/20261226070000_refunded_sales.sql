-- How much of a sale was paid back is the sum of its refunds. A till knows its own: what it says of the sale must not hide
-- those of another till, whichever of the two is heard last.
create index korvel_refunds_of_sale on public.korvel_sale_refunds (business_id, transaction_local_id);

create function korvel.add_up_refunds() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  refunded numeric := greatest(
    (old.record_payload ->> 'refundedTotal')::numeric, (new.record_payload ->> 'refundedTotal')::numeric, (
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
  end if;
  return new;
end
$$;
create trigger add_up_refunds before update on public.korvel_transactions
  for each row execute function korvel.add_up_refunds();

create function korvel.tell_sales_of_refunds() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_transactions sale set updated_at = greatest(sale.updated_at, refunded.at)
  from (
    select business_id, transaction_local_id, max(created_at) as at from added group by 1, 2
  ) refunded
  where sale.business_id = refunded.business_id and sale.local_id = refunded.transaction_local_id;
  return null;
end
$$;
create trigger tell_sales_of_refunds after insert on public.korvel_sale_refunds
  referencing new table as added for each statement execute function korvel.tell_sales_of_refunds();

-- A return may arrive before its sale. Then no other till can have returned anything of it, and the amount is right.
create or replace function korvel.return_utang_once() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  owed numeric;
begin
  perform korvel.hold_returns(new.business_id, korvel.sale_in(new.source_id));
  select sum((payment ->> 'amount')::numeric) into owed
  from public.korvel_transactions sale, jsonb_array_elements(sale.payment_details) payment
  where sale.business_id = new.business_id and sale.branch_id = new.branch_id
    and sale.local_id = korvel.sale_in(new.source_id) and payment ->> 'method' = 'utang';
  if owed is not null then
    new.amount := least(new.amount, greatest(0, owed - (
      select coalesce(sum(amount), 0) from public.korvel_credit_transactions
      where credit_account_id = new.credit_account_id and type = 'return' and id <> new.id
        and korvel.sale_in(source_id) = korvel.sale_in(new.source_id)
    )));
  end if;
  return new;
end
$$;
