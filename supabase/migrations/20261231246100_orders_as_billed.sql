-- What a shop's link sold is owed as its bill has it by now. Where a till had taken something off, the customer was asked for all that
-- they had ordered, and an order that was paid stayed unpaid. So did one that was handed over before it was paid.

-- Whether a sale that nobody has taken back names what was ordered in a place.
create function korvel.is_charged(p_order jsonb, p_place text) returns boolean language sql immutable set search_path = '' as $$
  select exists (
    select from jsonb_array_elements(p_order -> 'payments') sale
    join jsonb_array_elements(p_order -> 'lines') line on sale -> 'lineIds' ? (line ->> 'id')
    where coalesce(line ->> 'place', line ->> 'id') = p_place and not sale ? 'of' and not exists (
      select from jsonb_array_elements(p_order -> 'payments') back
      where back ->> 'id' = (sale ->> 'id') || ':void'
        or back ->> 'of' = sale ->> 'id' and back -> 'lineIds' ? (line ->> 'id')
    )
  )
$$;

-- What was called off with the sale that paid it stands where another till has sold it as well.
create function korvel.is_called_off(p_order jsonb, p_place text) returns boolean language sql immutable set search_path = '' as $$
  select jsonb_path_exists(p_order, 'lax $.changes[*] ? (!exists(@.of) && @.set.stage == "cancelled")') or jsonb_path_exists(
    p_order, 'lax $.changes[*] ? (@.of[*] == $place && @.set.cancelled == true && !exists(@.with))',
    jsonb_build_object('place', p_place)
  ) or jsonb_path_exists(
    p_order, 'lax $.changes[*] ? (@.of[*] == $place && @.set.cancelled == true)', jsonb_build_object('place', p_place)
  ) and not korvel.is_charged(p_order, p_place)
$$;
create or replace function korvel.is_called_off(p_order jsonb, p_line_id uuid) returns boolean
language sql immutable set search_path = '' as $$ select korvel.is_called_off(p_order, p_line_id::text) $$;

-- Of the lines in one place the last, unless it was called off.
create function korvel.standing_lines(p_order jsonb) returns table (place text, line jsonb, price numeric)
language sql immutable set search_path = '' as $$
  select last.place, last.line, coalesce((
    select (change #>> '{set,unitPrice}')::numeric from jsonb_array_elements(p_order -> 'changes') change
    where change -> 'of' ? (last.line ->> 'id') and jsonb_typeof(change #> '{set,unitPrice}') = 'number'
    order by (change ->> 'seq')::numeric desc, change ->> 'id' collate "C" desc limit 1
  ), (last.line ->> 'unitPrice')::numeric)
  from (
    select distinct on (1) coalesce(line ->> 'place', line ->> 'id') as place, line
    from jsonb_array_elements(p_order -> 'lines') line
    order by 1, (line ->> 'seq')::numeric desc, line ->> 'id' collate "C" desc
  ) last
  where not korvel.is_called_off(p_order, last.place)
$$;

create or replace function korvel.follow_online_order() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  paid constant numeric := (
    select coalesce(sum((payment ->> 'amount')::numeric + coalesce((payment ->> 'allowance')::numeric, 0)), 0)
    from jsonb_array_elements(new.record -> 'payments') payment
  );
  goods numeric;
  fees numeric;
begin
  perform from public.korvel_online_orders
  where business_id = new.business_id and id = new.id and status not in ('cancelled', 'refunded') for update;
  if not found then
    return null;
  end if;
  select sum(round((line ->> 'quantity')::numeric * price, 2)) filter (where not line ? 'charge'),
    coalesce(sum(round((line ->> 'quantity')::numeric * price, 2)) filter (where line ? 'charge'), 0)
  into goods, fees from korvel.standing_lines(new.record);
  if goods is null then
    -- What it was stays to be read.
    update public.korvel_online_orders set status = 'cancelled', updated_at = now(),
      payment_status = case when paid >= total then 'paid' else 'unpaid' end
    where business_id = new.business_id and id = new.id;
    return null;
  end if;
  update public.korvel_online_orders set
    subtotal = goods, delivery_fee = fees, total = greatest(0, goods + fees), updated_at = now(),
    payment_status = case when paid >= goods + fees then 'paid' else 'unpaid' end
  where business_id = new.business_id and id = new.id;
  delete from public.korvel_online_order_lines
  where business_id = new.business_id and order_id = new.id
    and id::text not in (select place from korvel.standing_lines(new.record));
  insert into public.korvel_online_order_lines as known (
    id, business_id, branch_id, order_id, product_id, variant_id, product_name, quantity, unit_price, line_total
  )
  select place::uuid, new.business_id, new.branch_id, new.id, korvel.uuid_or_null(line ->> 'productId'),
    korvel.uuid_or_null(line ->> 'variantId'), line ->> 'name', (line ->> 'quantity')::numeric, price,
    round((line ->> 'quantity')::numeric * price, 2)
  from korvel.standing_lines(new.record)
  where not line ? 'charge' and korvel.uuid_or_null(place) is not null and korvel.uuid_or_null(line ->> 'productId') is not null
    and (line ->> 'quantity')::numeric > 0
  on conflict (id) do update set
    product_id = excluded.product_id, variant_id = excluded.variant_id, product_name = excluded.product_name,
    quantity = excluded.quantity, unit_price = excluded.unit_price, line_total = excluded.line_total, updated_at = now()
  where known.business_id = excluded.business_id and known.order_id = excluded.order_id
    and (known.product_id, known.quantity, known.unit_price) is distinct from
      (excluded.product_id, excluded.quantity, excluded.unit_price);
  return null;
end
$$;
