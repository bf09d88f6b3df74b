-- A kitchen cooks what a shop's link sells once it is accepted, where it is paid when it is handed over: it heard of it only when the
-- customer had come and paid. Whoever pays by phone does so first. The function is as it was otherwise.
create or replace function korvel.accept_online_order(p_order public.korvel_online_orders) returns void
language sql security definer set search_path = '' as $$
  select korvel.open_shop_order(
    p_order.business_id, p_order.branch_id, p_order.id, p_order.order_number, (
      select jsonb_agg(jsonb_build_object(
        'id', id, 'productId', product_id, 'variantId', variant_id, 'name', product_name, 'sku', sku, 'barcode', barcode,
        'quantity', quantity, 'unitPrice', unit_price
      )) from public.korvel_online_order_lines where order_id = p_order.id
    ), p_order.delivery_fee, jsonb_build_object(
      'customerName', p_order.customer_name, 'customerPhone', p_order.customer_phone,
      'kitchenPrepAt', case p_order.payment_method when 'cod' then to_jsonb(now()) end
    ) || case p_order.fulfilment_method
      when 'store_delivery' then jsonb_build_object(
        'orderType', 'delivery', 'fulfillmentType', 'delivery', 'deliveryAddress', p_order.delivery_address,
        'deliveryContact', p_order.customer_phone,
        -- The kitchen reads the one, the rider the other.
        'note', nullif(p_order.delivery_notes, ''), 'deliveryInstructions', nullif(p_order.delivery_notes, '')
      )
      else jsonb_build_object(
        'orderType', 'take_out',
        'fulfillmentType', case p_order.fulfilment_method when 'pickup' then 'pickup' else 'delivery' end,
        'note', nullif(concat_ws(' · ', p_order.delivery_address, p_order.delivery_notes), '')
      )
    end
  )
$$;
