-- The wholesale store, too, hands out its goods as far as somebody looks.

create function korvel.goods_for_stores(p_ids uuid[]) returns jsonb language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'id', listing.id, 'title', title, 'description', description, 'imageUrl', korvel.picture_name(image_url),
    'wholesalePrice', wholesale_price, 'minimumQuantity', greatest(1, minimum_quantity),
    'orderMultiple', greatest(1, order_multiple), 'stockOnHand', on_hand, 'availableToOrder', orderable,
    'allowPreorder', allow_preorder
  ) order by sort_order, title, listing.id), '[]')
  from public.korvel_distribution_publications listing, korvel.stock_for_stores(listing) where listing.id = any(p_ids)
$$;

create function korvel.wholesale_shelf(p_store public.korvel_distribution_stores, p_search text, p_after numeric) returns jsonb
language sql stable set search_path = '' as $$
  select korvel.goods_for_stores(array(
    select id from public.korvel_distribution_publications
    where business_id = p_store.business_id and store_id = p_store.id and published
      and strpos(lower(title || ' ' || coalesce(description, '')), lower(btrim(left(p_search, 80)))) > 0
    order by sort_order, title, id offset greatest(0, least(p_after, 100000)) limit 60
  ))
$$;

create or replace function public.korvel_distribution_storefront(p_request jsonb, p_sender text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  action constant text := p_request ->> 'action';
  own korvel.shop_orders;
  store public.korvel_distribution_stores;
  wanted public.korvel_distribution_orders;
  pass public.korvel_customer_passes;
  new_id constant uuid := gen_random_uuid();
  goods numeric;
  fault text;
  short jsonb;
begin
  if action in ('order_status', 'register_store_owner') then
    own := korvel.own_order(p_request);
    if action = 'order_status' then
      return jsonb_build_object('order', korvel.distribution_order(own.order_id));
    end if;
    select * into wanted from public.korvel_distribution_orders where id = own.order_id for update;
    select * into store from public.korvel_distribution_stores where id = wanted.store_id;
    if wanted.id is null or not store.allow_optional_registration then
      return '{"error": "Registration failed."}';
    elsif wanted.customer_id is null then
      pass := korvel.welcome_customer(
        wanted.business_id, wanted.branch_id, wanted.customer_name, wanted.customer_phone, wanted.customer_email, 'store_owner',
        wanted.business_name
      );
      update public.korvel_distribution_orders set customer_id = pass.customer_id, updated_at = now() where id = wanted.id;
    else
      select * into pass from public.korvel_customer_passes
      where business_id = wanted.business_id and customer_id = wanted.customer_id order by created_at desc limit 1;
    end if;
    return jsonb_build_object('customerId', pass.customer_id, 'publicPassToken', pass.public_token);
  end if;
  select * into store from public.korvel_distribution_stores where slug = lower(p_request ->> 'slug') and status <> 'draft';
  if store.id is null then
    return '{"error": "distribution_store_not_found"}';
  elsif action = 'catalog' then
    return jsonb_build_object('store', korvel.shop_head(store.business_id) || jsonb_build_object(
      'displayName', store.display_name, 'description', store.description, 'contactPhone', store.contact_phone,
      'isOpen', store.status = 'published' and store.allow_guest_ordering,
      'allowOptionalRegistration', store.allow_optional_registration,
      'products', korvel.wholesale_shelf(store, '', 0),
      'total', (
        select count(*) from public.korvel_distribution_publications
        where business_id = store.business_id and store_id = store.id and published
      ),
      'chosen', korvel.goods_for_stores(array(
        select id from public.korvel_distribution_publications where business_id = store.business_id and store_id = store.id
          and published and id::text in (select jsonb_array_elements_text(
            case when jsonb_typeof(p_request -> 'chosen') = 'array' then p_request -> 'chosen' else '[]' end
          )) limit 100
      ))
    ));
  elsif action = 'goods' then
    return jsonb_build_object('publications', korvel.wholesale_shelf(
      store, coalesce(p_request ->> 'search', ''),
      case when jsonb_typeof(p_request -> 'after') = 'number' then (p_request ->> 'after')::numeric else 0 end
    ));
  elsif action is distinct from 'submit_order' then
    return '{"error": "invalid_request"}';
  end if;

  fault := korvel.fault_of_order(p_request);
  if fault is null and (
    length(btrim(p_request ->> 'customerName')) < 2 or length(btrim(coalesce(p_request ->> 'businessName', ''))) < 2
    or length(btrim(coalesce(p_request ->> 'deliveryAddress', ''))) < 8
  ) then
    fault := 'Enter your name, business name, valid phone number, and complete delivery address.';
  end if;
  if fault is not null then
    return jsonb_build_object('error', fault);
  end if;
  -- Both shops of a branch sell from one shelf.
  perform pg_advisory_xact_lock(hashtextextended('online orders of ' || store.branch_id, 0));
  select * into own from korvel.shop_orders where store_id = store.id and idempotency_key = p_request ->> 'idempotencyKey';
  if own.order_id is not null then
    own := korvel.own_order(p_request - 'orderId');
    return case when own.order_id is null then '{"error": "The order was not created."}'
      else jsonb_build_object('order', korvel.distribution_order(own.order_id)) end;
  elsif store.status <> 'published' or not store.allow_guest_ordering then
    return '{"error": "This shop takes no orders right now."}';
  elsif korvel.too_many_orders(store.id, korvel.line_of(p_sender)) then
    return '{"error": "Too many orders came from your connection. Please call the shop."}';
  end if;

  -- Whoever takes all that is left may take less than a whole multiple.
  select jsonb_agg(jsonb_build_object('publicationId', line.publication, 'availableToOrder', coalesce(orderable, 0)))
  into short
  from korvel.wanted_lines(p_request -> 'lines') line
  left join public.korvel_distribution_publications listing
    on listing.business_id = store.business_id and listing.store_id = store.id and listing.id = line.publication and published
  left join lateral korvel.stock_for_stores(listing) on true
  where coalesce(orderable, 0) < line.quantity or line.quantity < minimum_quantity;
  if short is not null then
    return jsonb_build_object('error', 'Some of it has just been sold. Please check your order.', 'short', short);
  end if;
  select sum(round(listing.wholesale_price * line.quantity, 2)) into goods
  from korvel.wanted_lines(p_request -> 'lines') line join public.korvel_distribution_publications listing
    on listing.business_id = store.business_id and listing.id = line.publication;
  if jsonb_typeof(p_request -> 'total') = 'number' and abs((p_request ->> 'total')::numeric - goods) > 0.005 then
    return '{"error": "The prices have changed. Please check your order.", "isChanged": true}';
  end if;

  insert into public.korvel_distribution_orders (
    id, business_id, branch_id, store_id, order_number, customer_name, business_name, customer_phone, customer_email,
    delivery_address, delivery_notes, requested_subtotal
  ) values (
    new_id, store.business_id, store.branch_id, store.id, 'DST-' || upper(substr(replace(gen_random_uuid()::text, '-', ''), 1, 6)),
    left(btrim(p_request ->> 'customerName'), 120), left(btrim(p_request ->> 'businessName'), 120),
    left(btrim(p_request ->> 'customerPhone'), 40), left(nullif(btrim(p_request ->> 'customerEmail'), ''), 160),
    left(btrim(p_request ->> 'deliveryAddress'), 500), left(nullif(btrim(p_request ->> 'deliveryNotes'), ''), 500), goods
  );
  insert into public.korvel_distribution_order_lines (
    business_id, branch_id, order_id, product_id, variant_id, product_name, sku, barcode, requested_quantity,
    requested_unit_price, requested_line_total
  )
  select store.business_id, store.branch_id, new_id, listing.product_id, listing.variant_id, title,
    coalesce(variant.sku, product.sku), coalesce(variant.barcode, product.barcode), line.quantity, listing.wholesale_price,
    round(listing.wholesale_price * line.quantity, 2)
  from korvel.wanted_lines(p_request -> 'lines') line
  join public.korvel_distribution_publications listing on listing.business_id = store.business_id and listing.id = line.publication
  left join public.korvel_products product on product.business_id = store.business_id and product.id = listing.product_id
  left join public.korvel_variants variant on variant.business_id = store.business_id and variant.id = listing.variant_id;
  insert into korvel.shop_orders (store_id, idempotency_key, business_id, order_id, token_hash, sender_hash) values (
    store.id, p_request ->> 'idempotencyKey', store.business_id, new_id,
    sha256(convert_to(p_request ->> 'accessToken', 'utf8')), korvel.hash_of(korvel.line_of(p_sender))
  );
  return jsonb_build_object('order', korvel.distribution_order(new_id));
end
$$;
