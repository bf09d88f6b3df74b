-- A shop of 5,000 goods opens as fast as one of 50: customers get what they see, and more as they go on or search.

create function korvel.goods_online(p_ids uuid[]) returns jsonb language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'id', listing.id, 'title', title, 'description', description, 'imageUrl', korvel.picture_name(image_url),
    'price', price, 'compareAtPrice', compare_at_price, 'availableToOrder', korvel.available_online(listing)
  ) order by sort_order, title, listing.id), '[]')
  from public.korvel_online_publications listing where id = any(p_ids)
$$;

create function korvel.shelf(p_store public.korvel_online_stores, p_search text, p_after numeric) returns jsonb
language sql stable set search_path = '' as $$
  select korvel.goods_online(array(
    select id from public.korvel_online_publications
    where business_id = p_store.business_id and branch_id = p_store.branch_id and published
      and strpos(lower(title || ' ' || coalesce(description, '')), lower(btrim(left(p_search, 80)))) > 0
    order by sort_order, title, id offset greatest(0, least(p_after, 100000)) limit 60
  ))
$$;

create or replace function public.korvel_online_storefront(p_request jsonb, p_sender text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  action constant text := p_request ->> 'action';
  way constant text := p_request ->> 'fulfilmentMethod';
  pay constant text := coalesce(p_request ->> 'paymentMethod', 'cod');
  own korvel.shop_orders;
  store public.korvel_online_stores;
  new_id constant uuid := gen_random_uuid();
  goods numeric;
  fee numeric;
  fault text;
  short jsonb;
begin
  if action = 'order_status' then
    own := korvel.own_order(p_request);
    return jsonb_build_object('order', korvel.online_order(own.order_id));
  end if;
  select * into store from public.korvel_online_stores where slug = lower(p_request ->> 'slug') and status <> 'draft';
  if store.id is null then
    return '{"error": "store_not_found"}';
  elsif action = 'catalog' then
    return jsonb_build_object('store', korvel.shop_head(store.business_id) || jsonb_build_object(
      'displayName', store.display_name, 'description', store.description, 'contactPhone', store.contact_phone,
      'pickupAddress', store.pickup_address, 'isOpen', store.status = 'published' and korvel.is_open_now(store.settings),
      'opensAt', store.settings -> 'open_from', 'closesAt', store.settings -> 'open_until',
      'allowPickup', korvel.setting_on(store.settings, 'allow_pickup', true),
      'allowStoreDelivery', korvel.setting_on(store.settings, 'allow_store_delivery', true),
      'allowCourier', korvel.setting_on(store.settings, 'allow_courier', false),
      'allowCod', korvel.setting_on(store.settings, 'allow_cod', true),
      'allowQrph', korvel.wallets_of(store.branch_id) <> '[]',
      'minimumOrder', coalesce(korvel.setting_number(store.settings, 'minimum_order'), 0),
      'deliveryFee', coalesce(korvel.setting_number(store.settings, 'delivery_fee'), 0),
      'freeDeliveryMinimum', korvel.setting_number(store.settings, 'free_delivery_minimum'),
      'deliveryNotes', store.settings -> 'delivery_notes', 'theme', store.settings -> 'theme',
      'publications', korvel.shelf(store, '', 0),
      'total', (
        select count(*) from public.korvel_online_publications
        where business_id = store.business_id and branch_id = store.branch_id and published
      ),
      -- What lies in the customer's cart, wherever it stands.
      'chosen', korvel.goods_online(array(
        select id from public.korvel_online_publications where business_id = store.business_id and branch_id = store.branch_id
          and published and id::text in (select jsonb_array_elements_text(
            case when jsonb_typeof(p_request -> 'chosen') = 'array' then p_request -> 'chosen' else '[]' end
          )) limit 100
      ))
    ));
  elsif action = 'goods' then
    return jsonb_build_object('publications', korvel.shelf(
      store, coalesce(p_request ->> 'search', ''),
      case when jsonb_typeof(p_request -> 'after') = 'number' then (p_request ->> 'after')::numeric else 0 end
    ));
  elsif action is distinct from 'submit_order' then
    return '{"error": "invalid_request"}';
  end if;

  fault := korvel.fault_of_order(p_request);
  if fault is null and way in ('store_delivery', 'courier') and length(btrim(coalesce(p_request ->> 'deliveryAddress', ''))) < 8 then
    fault := 'Enter the complete delivery address.';
  end if;
  if fault is not null then
    return jsonb_build_object('error', fault);
  end if;
  -- One after another: the last pieces are promised once.
  perform pg_advisory_xact_lock(hashtextextended('online orders of ' || store.branch_id, 0));
  select * into own from korvel.shop_orders where store_id = store.id and idempotency_key = p_request ->> 'idempotencyKey';
  if own.order_id is not null then
    own := korvel.own_order(p_request - 'orderId');
    return case when own.order_id is null then '{"error": "The order was not created."}'
      else jsonb_build_object('order', korvel.online_order(own.order_id)) end;
  elsif store.status <> 'published' or not korvel.is_open_now(store.settings) then
    return '{"error": "This shop takes no orders right now."}';
  elsif korvel.too_many_orders(store.id, korvel.line_of(p_sender)) then
    return '{"error": "Too many orders came from your connection. Please call the shop."}';
  elsif not coalesce(case way
    when 'pickup' then korvel.setting_on(store.settings, 'allow_pickup', true)
    when 'store_delivery' then korvel.setting_on(store.settings, 'allow_store_delivery', true)
    when 'courier' then korvel.setting_on(store.settings, 'allow_courier', false)
  end, false) then
    return '{"error": "This store has not enabled an order fulfilment method."}';
  elsif not coalesce(case pay
    when 'cod' then way = 'pickup' or korvel.setting_on(store.settings, 'allow_cod', true)
    when 'qrph' then korvel.wallets_of(store.branch_id) <> '[]'
  end, false) then
    return '{"error": "Choose how you will pay."}';
  end if;

  select jsonb_agg(jsonb_build_object('publicationId', wanted.publication, 'availableToOrder', coalesce(available, 0)))
  into short
  from korvel.wanted_lines(p_request -> 'lines') wanted
  left join public.korvel_online_publications listing
    on listing.business_id = store.business_id and listing.branch_id = store.branch_id and listing.id = wanted.publication and published
  cross join lateral (select korvel.available_online(listing) as available) now
  where coalesce(available, 0) < wanted.quantity;
  if short is not null then
    return jsonb_build_object('error', 'Some of it has just been sold. Please check your order.', 'short', short);
  end if;

  select sum(round(price * wanted.quantity, 2)) into goods
  from korvel.wanted_lines(p_request -> 'lines') wanted join public.korvel_online_publications listing
    on listing.business_id = store.business_id and listing.id = wanted.publication;
  fee := case when way = 'pickup' or goods >= korvel.setting_number(store.settings, 'free_delivery_minimum') then 0
    else coalesce(korvel.setting_number(store.settings, 'delivery_fee'), 0) end;
  if goods < korvel.setting_number(store.settings, 'minimum_order') then
    return '{"error": "This is less than the shop delivers or packs. Please add something."}';
  elsif jsonb_typeof(p_request -> 'total') = 'number' and abs((p_request ->> 'total')::numeric - goods - fee) > 0.005 then
    -- Nobody owes a sum that they have not seen.
    return '{"error": "The prices have changed. Please check your order.", "isChanged": true}';
  end if;

  insert into public.korvel_online_orders (
    id, business_id, branch_id, store_id, order_number, payment_method, fulfilment_method, customer_name, customer_email,
    customer_phone, delivery_address, delivery_notes, subtotal, delivery_fee, total, expires_at
  ) values (
    new_id, store.business_id, store.branch_id, store.id, 'WEB-' || upper(substr(replace(gen_random_uuid()::text, '-', ''), 1, 6)),
    pay, way, left(btrim(p_request ->> 'customerName'), 120), left(nullif(btrim(p_request ->> 'customerEmail'), ''), 160),
    left(btrim(p_request ->> 'customerPhone'), 40),
    case when way <> 'pickup' then left(btrim(p_request ->> 'deliveryAddress'), 500) end,
    left(nullif(btrim(p_request ->> 'deliveryNotes'), ''), 500), goods, fee, goods + fee,
    now() + interval '1 minute' * coalesce(nullif(korvel.setting_number(store.settings, 'reservation_minutes'), 0), 60)
  );
  insert into public.korvel_online_order_lines (
    business_id, branch_id, order_id, product_id, variant_id, product_name, sku, barcode, image_url, quantity, unit_price,
    line_total
  )
  select store.business_id, store.branch_id, new_id, listing.product_id, listing.variant_id, title,
    coalesce(variant.sku, product.sku), coalesce(variant.barcode, product.barcode),
    case when length(image_url) < 500 then image_url end, wanted.quantity, price, round(price * wanted.quantity, 2)
  from korvel.wanted_lines(p_request -> 'lines') wanted
  join public.korvel_online_publications listing on listing.business_id = store.business_id and listing.id = wanted.publication
  join public.korvel_products product on product.business_id = store.business_id and product.id = listing.product_id
  left join public.korvel_variants variant on variant.business_id = store.business_id and variant.id = listing.variant_id;
  insert into korvel.shop_orders (store_id, idempotency_key, business_id, order_id, token_hash, sender_hash) values (
    store.id, p_request ->> 'idempotencyKey', store.business_id, new_id,
    sha256(convert_to(p_request ->> 'accessToken', 'utf8')), korvel.hash_of(korvel.line_of(p_sender))
  );
  return jsonb_build_object('order', korvel.online_order(new_id));
end
$$;
