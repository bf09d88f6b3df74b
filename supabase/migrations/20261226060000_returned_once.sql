-- A sale may be voided at one till and returned at another while neither hears of the other. Goods come back once, though:
-- the first to arrive counts as it is, and of the next only what is left of the sale.

-- What came back of a sale names it first, and then itself.
create function korvel.sale_in(p_cause text) returns text language sql immutable set search_path = '' as $$
  select split_part(p_cause, ':', 1)
$$;

grant execute on function korvel.sale_in to authenticated;

create function korvel.hold_returns(p_business_id uuid, p_sale text) returns void language sql set search_path = '' as $$
  select pg_advisory_xact_lock(hashtextextended('returns of ' || p_business_id || p_sale, 0))
$$;

alter table public.korvel_credit_transactions
  drop constraint korvel_credit_transactions_amount_check,
  add check (amount > 0 or type = 'return' and amount = 0);
create index korvel_credit_returns on public.korvel_credit_transactions (credit_account_id, korvel.sale_in(source_id))
  where type = 'return';

create function korvel.return_utang_once() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  owed numeric;
begin
  perform korvel.hold_returns(new.business_id, korvel.sale_in(new.source_id));
  select sum((payment ->> 'amount')::numeric) into owed
  from public.korvel_transactions sale, jsonb_array_elements(sale.payment_details) payment
  where sale.business_id = new.business_id and sale.branch_id = new.branch_id
    and sale.local_id = korvel.sale_in(new.source_id) and payment ->> 'method' = 'utang';
  if owed is null then
    return new;
  end if;
  new.amount := least(new.amount, greatest(0, owed - (
    select coalesce(sum(amount), 0) from public.korvel_credit_transactions
    where credit_account_id = new.credit_account_id and type = 'return' and id <> new.id
      and korvel.sale_in(source_id) = korvel.sale_in(new.source_id)
  )));
  return new;
end
$$;
create trigger return_utang_once before insert on public.korvel_credit_transactions
  for each row when (new.type = 'return' and new.source_id is not null) execute function korvel.return_utang_once();

create function korvel.take_points_back_once() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  earned boolean;
  held numeric;
begin
  perform korvel.hold_returns(new.business_id, new.transaction_id);
  select bool_or(action = 'earned'), sum(points_delta) into earned, held from public.korvel_loyalty_entries
  where customer_id = new.customer_id and program_id is not distinct from new.program_id
    and transaction_id = new.transaction_id and id <> new.id;
  -- What a till has earned and taken back by itself may arrive in any order.
  if earned then
    new.points_delta := greatest(new.points_delta, -greatest(0, held));
  end if;
  return new;
end
$$;
create trigger take_points_back_once before insert on public.korvel_loyalty_entries
  for each row when (new.action = 'reversed' and new.transaction_id is not null and new.points_delta < 0)
  execute function korvel.take_points_back_once();

create index korvel_inventory_returns on public.korvel_inventory_movements (
  business_id, branch_id, korvel.sale_in(source_id), product_id
) where type in ('void_reversal', 'customer_return');

create function korvel.return_stock_once() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  sold numeric;
  back numeric;
  part numeric;
begin
  perform korvel.hold_returns(new.business_id, korvel.sale_in(new.source_id));
  select -quantity_delta into sold from public.korvel_inventory_movements
  where business_id = new.business_id and branch_id = new.branch_id and source_id = korvel.sale_in(new.source_id)
    and type = 'sale' and product_id = new.product_id and variant_id is not distinct from new.variant_id;
  select coalesce(sum(quantity_delta), 0) into back from public.korvel_inventory_movements
  where business_id = new.business_id and branch_id = new.branch_id
    and korvel.sale_in(source_id) = korvel.sale_in(new.source_id) and type in ('void_reversal', 'customer_return')
    and product_id = new.product_id and variant_id is not distinct from new.variant_id
    and source_id || type <> new.source_id || new.type;
  -- The void may arrive before the till that sold the goods has told what it took.
  if sold is null or back + new.quantity_delta <= sold then
    return new;
  end if;
  part := greatest(0, sold - back);
  new.meter_delta := new.meter_delta * part / new.quantity_delta;
  new.quantity_delta := part;
  if jsonb_typeof(new.lots) = 'array' then
    select jsonb_agg(lot || jsonb_build_object('quantityDelta', greatest(0, least(quantity, part - before)))) into new.lots
    from (
      select lot, quantity, sum(quantity) over (order by place) - quantity as before
      from jsonb_array_elements(new.lots) with ordinality list(lot, place), lateral (
        select (lot ->> 'quantityDelta')::numeric as quantity
      ) counted
    ) batches;
  end if;
  new.record_payload := new.record_payload || jsonb_build_object(
    'quantityDelta', new.quantity_delta, 'meterDelta', new.meter_delta, 'lots', new.lots
  );
  return new;
end
$$;
-- After `return_to_batches`, which says where the goods came from.
create trigger return_to_stock_once before insert on public.korvel_inventory_movements
  for each row when (new.type in ('void_reversal', 'customer_return') and new.source_id is not null and new.quantity_delta > 0)
  execute function korvel.return_stock_once();
