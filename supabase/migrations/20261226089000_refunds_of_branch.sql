-- A sale has its id in its own branch alone: a cashier of another one could sell something under the same id, refund that, and
-- have the sale here refunded as well.
create or replace function korvel.add_up_refunds() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  refunded numeric := greatest(
    korvel.refund_told(old.record_payload, new.total), korvel.refund_told(new.record_payload, new.total), (
      select sum(amount) from public.korvel_sale_refunds
      where business_id = new.business_id and branch_id = new.branch_id and transaction_local_id = new.local_id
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

create or replace function korvel.tell_sales_of_refunds() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_transactions sale set updated_at = greatest(sale.updated_at, refunded.at)
  from (
    select business_id, branch_id, transaction_local_id, max(created_at) as at from added group by 1, 2, 3
  ) refunded
  where sale.business_id = refunded.business_id and sale.branch_id = refunded.branch_id
    and sale.local_id = refunded.transaction_local_id;
  return null;
end
$$;
