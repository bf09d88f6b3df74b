-- What a shop does with the orders of its wholesale store, and whom it sends with either kind.

alter table public.korvel_distribution_orders
  add delivered_lines jsonb, add reconciliation_notes text, add courier_provider text, add courier_tracking_number text;

create table public.korvel_courier_connections (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  provider text not null,
  status text not null,
  account_label text,
  last_verified_at timestamptz,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_courier_bookings (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  -- Of either shop.
  order_id uuid not null,
  provider text not null,
  courier_name text,
  courier_phone text,
  tracking_number text,
  quoted_fee numeric,
  final_fee numeric,
  cod_amount numeric not null default 0,
  notes text,
  idempotency_key text not null,
  booked_at timestamptz not null default now(),
  unique (business_id, idempotency_key),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
select korvel.record_table(name, null, '{
  "read": ["customer_experience.manage", "store_profile.manage"], "add": [], "change": [], "remove": []
}') from unnest('{korvel_courier_connections,korvel_courier_bookings}'::text[]) name;

-- A confirmed order of either shop becomes one like the others, under the same id: tills see it, and a sale pays it.
create function korvel.open_shop_order(
  p_business_id uuid, p_branch_id uuid, p_order_id uuid, p_number text, p_goods jsonb, p_fee numeric, p_details jsonb
) returns void language plpgsql security definer set search_path = '' as $$
declare
  made constant text := to_char(now() at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"');
  item constant jsonb := jsonb_build_object('seq', 1, 'at', made, 'deviceId', 'cloud');
  fee constant text := p_order_id || ':delivery';
  lines jsonb;
begin
  select jsonb_agg(item || jsonb_strip_nulls(goods || jsonb_build_object(
    'catalogItemId', coalesce(goods ->> 'variantId', goods ->> 'productId'), 'unit', product.unit, 'baseUnit', product.unit,
    'retailPrice', goods -> 'unitPrice', 'agreedPrice', true, 'itemKind', product.item_kind,
    'inventoryPolicy', product.inventory_policy,
    'station', case when product.item_kind = 'menu_item' or product.inventory_policy = 'recipe' then 'kitchen' end
  ))) into lines
  from jsonb_array_elements(p_goods) goods
  left join public.korvel_products product on product.business_id = p_business_id and product.id = (goods ->> 'productId')::uuid;
  if p_fee > 0 then
    lines := lines || jsonb_build_array(item || jsonb_build_object(
      'id', fee, 'catalogItemId', fee, 'productId', fee, 'name', 'Delivery fee', 'quantity', 1, 'unitPrice', p_fee,
      'inventoryPolicy', 'none', 'charge', jsonb_build_object('id', fee, 'label', 'Delivery fee', 'amount', p_fee)
    ));
  end if;
  insert into public.korvel_orders (id, business_id, branch_id, record) values (
    p_order_id, p_business_id, p_branch_id, jsonb_build_object(
      'id', p_order_id, 'businessId', p_business_id, 'branchId', p_branch_id, 'kind', 'online', 'number', p_number,
      'vertical', (select business_vertical from public.korvel_businesses where id = p_business_id),
      'createdAt', made, 'updatedAt', made, 'deviceId', 'cloud',
      'resetEpoch', public.korvel_get_branch_reset_epoch(p_business_id, p_branch_id) -> 'resetEpoch',
      'lines', lines, 'sends', '[]'::jsonb, 'payments', '[]'::jsonb, 'releases', '[]'::jsonb, 'turns', '[]'::jsonb,
      'receipts', '[]'::jsonb, 'changes', jsonb_build_array(
        item || jsonb_build_object('id', p_order_id || ':customer', 'set', jsonb_strip_nulls(p_details))
      )
    )
  ) on conflict do nothing;
end
$$;

create or replace function korvel.accept_online_order(p_order public.korvel_online_orders) returns void
language sql security definer set search_path = '' as $$
  select korvel.open_shop_order(
    p_order.business_id, p_order.branch_id, p_order.id, p_order.order_number, (
      select jsonb_agg(jsonb_build_object(
        'id', id, 'productId', product_id, 'variantId', variant_id, 'name', product_name, 'sku', sku, 'barcode', barcode,
        'quantity', quantity, 'unitPrice', unit_price
      )) from public.korvel_online_order_lines where order_id = p_order.id
    ), p_order.delivery_fee, jsonb_build_object(
      'customerName', p_order.customer_name, 'customerPhone', p_order.customer_phone, 'orderType', 'takeout',
      'fulfillmentType', case p_order.fulfilment_method when 'pickup' then 'pickup' else 'delivery' end,
      'note', nullif(concat_ws(' · ', p_order.delivery_address, p_order.delivery_notes), '')
    )
  )
$$;

-- Whether a till has taken a line's goods, or those of the line that it put in its place.
create function korvel.has_left(p_order jsonb, p_line_id uuid) returns boolean language sql immutable set search_path = '' as $$
  select exists (
    select from jsonb_array_elements(p_order -> 'turns') turn join jsonb_array_elements(p_order -> 'lines') line
      on line -> 'id' = turn -> 'lineId'
    where p_line_id::text in (line ->> 'id', line ->> 'place')
  )
$$;

create or replace function korvel.promised(p_business_id uuid, p_branch_id uuid, p_product_id uuid, p_variant_id uuid)
returns numeric language sql stable set search_path = '' as $$
  select coalesce((
    select sum(requested_quantity) from public.korvel_distribution_order_lines line
    join public.korvel_distribution_orders wanted on wanted.id = line.order_id
    left join public.korvel_orders known on known.business_id = line.business_id and known.id = line.order_id
    where line.business_id = p_business_id and line.branch_id = p_branch_id and line.product_id = p_product_id
      and line.variant_id is not distinct from p_variant_id
      -- A request that nobody has answered keeps its goods for an hour.
      and case wanted.status when 'submitted' then wanted.submitted_at > now() - interval '1 hour'
        else wanted.status not in ('completed', 'rejected', 'cancelled') end
      -- A delivery may have brought other quantities: what the till takes for it counts.
      and not coalesce(korvel.is_called_off(known.record, line.id) or jsonb_array_length(known.record -> 'turns') > 0, false)
  ), 0) + coalesce(sum(line.quantity), 0)
  from public.korvel_online_order_lines line
  join public.korvel_online_orders wanted on wanted.id = line.order_id
  left join public.korvel_orders known on known.business_id = line.business_id and known.id = line.order_id
  where line.business_id = p_business_id and line.branch_id = p_branch_id and line.product_id = p_product_id
    and line.variant_id is not distinct from p_variant_id
    and case wanted.status
      when 'pending_store_approval' then wanted.expires_at > now()
      else wanted.status not in ('completed', 'rejected', 'cancelled', 'refunded')
    end
    and not coalesce(korvel.is_called_off(known.record, line.id) or korvel.has_left(known.record, line.id), false)
$$;

-- `p_lines`: what was delivered, as { lineId, quantity, unitPrice, reason }, or with productId, variantId and productName in place of
-- the line for what came in addition. The request stays as it was; the bill follows the delivery.
create function public.korvel_distribution_order_action(
  p_business_id uuid, p_branch_id uuid, p_order_id uuid, p_action text, p_status text default null, p_lines jsonb default '[]',
  p_notes text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  steps constant text[] := array[
    'submitted', 'confirmed', 'picking', 'loaded', 'out_for_delivery', 'delivered_pending_reconciliation'
  ];
  made constant text := to_char(now() at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"');
  wanted public.korvel_distribution_orders;
  bill jsonb;
  item jsonb;
begin
  perform korvel.need(p_branch_id, 'customer_experience.manage', 'store_profile.manage');
  perform pg_advisory_xact_lock(hashtextextended('online orders of ' || p_branch_id, 0));
  select * into wanted from public.korvel_distribution_orders
  where business_id = p_business_id and branch_id = p_branch_id and id = p_order_id for update;
  if wanted.id is null then
    return '{"error": "This order is not here any more."}';
  elsif p_action = 'status' and wanted.status is distinct from p_status then
    if coalesce(array_position(steps, p_status) <= array_position(steps, wanted.status), true)
      and not (p_status = 'rejected' and wanted.status = 'submitted')
    then
      return '{"error": "An order only moves forward."}';
    elsif p_status <> 'rejected' then
      perform korvel.open_shop_order(wanted.business_id, wanted.branch_id, wanted.id, wanted.order_number, (
        select jsonb_agg(jsonb_build_object(
          'id', id, 'productId', product_id, 'variantId', variant_id, 'name', product_name, 'sku', sku, 'barcode', barcode,
          'quantity', requested_quantity, 'unitPrice', requested_unit_price
        )) from public.korvel_distribution_order_lines where order_id = wanted.id
      ), 0, jsonb_build_object(
        'customerId', wanted.customer_id, 'customerName', wanted.business_name || ' · ' || wanted.customer_name,
        'customerPhone', wanted.customer_phone, 'orderType', 'takeout', 'fulfillmentType', 'delivery',
        'note', concat_ws(' · ', wanted.delivery_address, wanted.delivery_notes)
      ));
    end if;
    update public.korvel_distribution_orders set status = p_status, updated_at = now() where id = wanted.id;
  elsif p_action = 'reconcile' and wanted.reconciled_at is null then
    select record into bill from public.korvel_orders where business_id = wanted.business_id and id = wanted.id for update;
    if wanted.status <> 'delivered_pending_reconciliation' or bill is null then
      return '{"error": "Mark the order as delivered first."}';
    elsif jsonb_array_length(bill -> 'payments') > 0 then
      return '{"error": "This order was paid already. Refund what did not come."}';
    elsif exists (
      select from jsonb_array_elements(p_lines) line
      where coalesce((line ->> 'quantity')::numeric, -1) < 0 or coalesce((line ->> 'unitPrice')::numeric, -1) < 0
    ) then
      return '{"error": "Enter what was delivered, and its price."}';
    end if;
    item := jsonb_build_object('at', made, 'deviceId', 'cloud', 'seq', 1 + (
      select max((each ->> 'seq')::numeric) from jsonb_array_elements((bill -> 'lines') || (bill -> 'changes')) each
    ));
    update public.korvel_orders set record = bill || jsonb_build_object(
      'lines', (bill -> 'lines') || (
        select coalesce(jsonb_agg(coalesce(asked, jsonb_strip_nulls(jsonb_build_object(
          'catalogItemId', coalesce(line ->> 'variantId', line ->> 'productId'), 'productId', line -> 'productId',
          'variantId', line -> 'variantId', 'name', line -> 'productName', 'agreedPrice', true
        ))) || item || jsonb_strip_nulls(jsonb_build_object(
          'id', gen_random_uuid(), 'place', asked -> 'id', 'quantity', line -> 'quantity', 'unitPrice', line -> 'unitPrice'
        ))), '[]')
        from jsonb_array_elements(p_lines) line
        left join jsonb_array_elements(bill -> 'lines') asked on asked ->> 'id' = line ->> 'lineId'
        where (line ->> 'quantity')::numeric > 0
      ),
      'changes', (bill -> 'changes') || (
        select coalesce(jsonb_agg(item || jsonb_build_object(
          'id', (asked ->> 'id') || ':missing', 'of', jsonb_build_array(asked -> 'id'), 'set', '{"cancelled": true}'::jsonb
        )), '[]')
        from jsonb_array_elements(bill -> 'lines') asked where not exists (
          select from jsonb_array_elements(p_lines) line
          where line ->> 'lineId' = asked ->> 'id' and (line ->> 'quantity')::numeric > 0
        )
      )
    ) where business_id = wanted.business_id and id = wanted.id;
    update public.korvel_distribution_orders set
      status = 'reconciled', reconciled_at = now(), updated_at = now(), delivered_lines = p_lines, reconciliation_notes = p_notes,
      delivered_subtotal = (
        select coalesce(sum(round((line ->> 'quantity')::numeric * (line ->> 'unitPrice')::numeric, 2)), 0)
        from jsonb_array_elements(p_lines) line
      )
    where id = wanted.id;
  end if;
  return jsonb_build_object('order', (
    select to_jsonb(latest) || jsonb_build_object('korvel_distribution_order_lines', (
      select jsonb_agg(line) from public.korvel_distribution_order_lines line where order_id = latest.id
    )) from public.korvel_distribution_orders latest where id = wanted.id
  ));
end
$$;

-- A courier is booked by hand: the same press twice is one booking.
create function public.korvel_book_courier(p_booking jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  business constant uuid := (p_booking ->> 'businessId')::uuid;
  branch constant uuid := (p_booking ->> 'branchId')::uuid;
  wanted constant uuid := coalesce(p_booking ->> 'onlineOrderId', p_booking ->> 'distributionOrderId')::uuid;
  booking public.korvel_courier_bookings;
begin
  perform korvel.need(branch, 'customer_experience.manage', 'store_profile.manage');
  if not exists (
    select from public.korvel_online_orders where id = wanted and business_id = business and branch_id = branch
    union all select from public.korvel_distribution_orders where id = wanted and business_id = business and branch_id = branch
  ) then
    return '{"error": "This order is not here any more."}';
  elsif p_booking ->> 'action' is distinct from 'book' or p_booking ->> 'provider' is distinct from 'manual' then
    return '{"error": "This courier is not connected."}';
  end if;
  insert into public.korvel_courier_bookings as known (
    business_id, branch_id, order_id, provider, courier_name, courier_phone, tracking_number, quoted_fee, final_fee, cod_amount,
    notes, idempotency_key
  ) values (
    business, branch, wanted, 'manual', p_booking ->> 'courierName', p_booking ->> 'courierPhone',
    p_booking ->> 'trackingNumber', (p_booking ->> 'quotedFee')::numeric, (p_booking ->> 'finalFee')::numeric,
    coalesce((p_booking ->> 'codAmount')::numeric, 0), p_booking ->> 'notes',
    coalesce(p_booking ->> 'idempotencyKey', 'courier:' || wanted || ':manual')
  ) on conflict (business_id, idempotency_key) do update set provider = known.provider returning * into booking;
  update public.korvel_online_orders set
    courier_provider = coalesce(booking.courier_name, 'manual'), courier_tracking_number = booking.tracking_number, updated_at = now()
  where id = wanted;
  update public.korvel_distribution_orders set
    courier_provider = coalesce(booking.courier_name, 'manual'), courier_tracking_number = booking.tracking_number, updated_at = now()
  where id = wanted;
  return jsonb_build_object('booking', to_jsonb(booking));
end
$$;
grant execute on function public.korvel_distribution_order_action, public.korvel_book_courier to authenticated;
