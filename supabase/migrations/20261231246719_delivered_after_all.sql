-- A counter works on a wholesale bill while its goods are on the way. What it has added, a fee or a discount among that, stays when the
-- delivery is entered, which names what was asked for alone; what it had called off is owed if it came all the same. The function is as
-- it was otherwise.
create or replace function public.korvel_distribution_order_action(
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
          'id', gen_random_uuid(), 'quantity', line -> 'quantity', 'unitPrice', line -> 'unitPrice',
          'place', case when not korvel.is_called_off(bill, korvel.uuid_or_null(asked ->> 'id')) then asked -> 'id' end
        ))), '[]')
        from jsonb_array_elements(p_lines) line
        left join jsonb_array_elements(bill -> 'lines') asked on asked ->> 'id' = line ->> 'lineId'
        where (line ->> 'quantity')::numeric > 0
      ),
      'changes', (bill -> 'changes') || (
        select coalesce(jsonb_agg(item || jsonb_build_object(
          'id', (asked ->> 'id') || ':missing', 'of', jsonb_build_array(asked -> 'id'), 'set', '{"cancelled": true}'::jsonb
        )), '[]')
        from jsonb_array_elements(bill -> 'lines') asked
        where korvel.uuid_or_null(asked ->> 'id') in (
          select id from public.korvel_distribution_order_lines where order_id = wanted.id
        ) and not exists (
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

-- Whoever loads the truck hears that the counter has called the order off.
create function korvel.call_off_wholesale() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_distribution_orders set status = 'cancelled', updated_at = now()
  where business_id = new.business_id and id = new.id
    -- What was delivered is entered, whatever the counter thought.
    and status not in ('delivered_pending_reconciliation', 'reconciled', 'rejected', 'cancelled')
    and not exists (select from korvel.standing_lines(new.record) where not line ? 'charge');
  return null;
end
$$;
create trigger call_off_wholesale after update on public.korvel_orders
  for each row when (new.record ->> 'kind' = 'online') execute function korvel.call_off_wholesale();
