-- The owner's side of both shops. Devices mirror what is there, and change it by what was changed alone: a new phone, which knows
-- nothing yet, closes no shop and resets no price.

alter table public.korvel_online_publications add follows text[] not null default '{}';
alter table public.korvel_distribution_publications add follows text[] not null default '{}';

-- What a shop takes from the catalogue. A photo stays with its product: the shop's pages fetch it from there.
create function korvel.catalogue_fields(p_business_id uuid, p_product_id uuid, p_variant_id uuid) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'title', concat_ws(' ', product.name, variant.name), 'description', product.description,
    'image_url', korvel.picture_name(product.thumbnail_uri),
    'price', case when p_variant_id is null then product.selling_price else variant.selling_price end,
    'wholesale_price', case when p_variant_id is null then coalesce(product.wholesale_price, product.selling_price)
      else coalesce(variant.wholesale_price, variant.selling_price) end,
    'internal_cost', coalesce(variant.cost, product.cost),
    'minimum_quantity', greatest(1, coalesce(variant.wholesale_min_quantity, product.wholesale_min_quantity, 1)),
    'order_multiple', greatest(1, coalesce(variant.purchase_pack_quantity, product.purchase_pack_quantity, 1))
  )
  from public.korvel_products product
  left join public.korvel_variants variant on variant.business_id = product.business_id and variant.id = p_variant_id
  where product.business_id = p_business_id and product.id = p_product_id
$$;

-- `follows` names the fields that are as in the catalogue. One that somebody fills in is the shop's own from then on, until it is
-- emptied.
create function korvel.follow_catalogue() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  latest constant jsonb := korvel.catalogue_fields(new.business_id, new.product_id, new.variant_id);
  given constant jsonb := to_jsonb(new);
  field text;
begin
  if tg_op = 'UPDATE' and new.follows = old.follows then
    for field in select key from jsonb_object_keys(latest) key where given ? key and given -> key <> to_jsonb(old) -> key loop
      new.follows := array_remove(new.follows, field);
      if given -> field = 'null' then
        new.follows := new.follows || field;
      end if;
    end loop;
  end if;
  if new.follows <> '{}' and latest is not null then
    new := jsonb_populate_record(new, (
      select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(latest) where key = any(new.follows) and given ? key
    ));
  end if;
  return new;
end
$$;
create trigger follow_catalogue before insert or update on public.korvel_online_publications
  for each row execute function korvel.follow_catalogue();
create trigger follow_catalogue before insert or update on public.korvel_distribution_publications
  for each row execute function korvel.follow_catalogue();

create function korvel.tell_shops() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  product constant uuid := coalesce((to_jsonb(new) ->> 'product_id')::uuid, new.id);
begin
  update public.korvel_online_publications set updated_at = now()
  where business_id = new.business_id and branch_id = new.branch_id and product_id = product and follows <> '{}';
  update public.korvel_distribution_publications set updated_at = now()
  where business_id = new.business_id and branch_id = new.branch_id and product_id = product and follows <> '{}';
  return null;
end
$$;
create index on public.korvel_distribution_publications (business_id, branch_id, product_id);
create trigger tell_shops after update on public.korvel_products for each row
  when ((old.name, old.description, old.thumbnail_uri, old.selling_price, old.wholesale_price, old.cost, old.wholesale_min_quantity,
      old.purchase_pack_quantity)
    is distinct from (new.name, new.description, new.thumbnail_uri, new.selling_price, new.wholesale_price, new.cost,
      new.wholesale_min_quantity, new.purchase_pack_quantity))
  execute function korvel.tell_shops();
create trigger tell_shops after update on public.korvel_variants for each row
  when ((old.name, old.selling_price, old.wholesale_price, old.cost, old.wholesale_min_quantity, old.purchase_pack_quantity)
    is distinct from (new.name, new.selling_price, new.wholesale_price, new.cost, new.wholesale_min_quantity,
      new.purchase_pack_quantity))
  execute function korvel.tell_shops();

-- The photo of something that a shop shows: its own, or the product's.
create or replace function public.korvel_shop_picture(p_listing_id uuid) returns text
language sql stable security definer set search_path = '' as $$
  select case when image_url like 'photo:%' then product.thumbnail_uri else image_url end
  from (
    select listing.business_id, product_id, image_url from public.korvel_online_publications listing
    join public.korvel_online_stores store using (business_id, branch_id)
    where listing.id = p_listing_id and published and store.status <> 'draft'
    union all
    select listing.business_id, product_id, image_url from public.korvel_distribution_publications listing
    join public.korvel_distribution_stores store on store.business_id = listing.business_id and store.id = store_id
    where listing.id = p_listing_id and published and store.status <> 'draft'
  ) shown
  left join public.korvel_products product on product.business_id = shown.business_id and product.id = product_id
  limit 1
$$;

-- Puts goods into a shop, or takes them out: those that were in it before keep whatever was changed of them.
create function public.korvel_publish_goods(p_branch_id uuid, p_shop text, p_goods jsonb, p_published boolean) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  store uuid;
  done integer;
begin
  perform korvel.need(p_branch_id, 'customer_experience.manage', 'store_profile.manage');
  if p_shop = 'online' then
    insert into public.korvel_online_publications as known (business_id, branch_id, product_id, variant_id, published, follows)
    select product.business_id, p_branch_id, product.id, variant.id, p_published, '{title,description,image_url,price}'
    from jsonb_to_recordset(p_goods) wanted ("productId" uuid, "variantId" uuid)
    join public.korvel_products product on product.branch_id = p_branch_id and product.id = "productId"
    left join public.korvel_variants variant on variant.business_id = product.business_id and variant.id = "variantId"
    where "variantId" is null or variant.id is not null
    on conflict (business_id, branch_id, product_id, variant_identity)
      do update set published = excluded.published, updated_at = now();
  else
    select id into store from public.korvel_distribution_stores where branch_id = p_branch_id;
    insert into public.korvel_distribution_publications as known (
      business_id, branch_id, store_id, product_id, variant_id, published, follows, sales_modes, allow_preorder, available_to_order
    )
    select product.business_id, p_branch_id, store, product.id, variant.id, p_published,
      '{title,description,image_url,wholesale_price,internal_cost,minimum_quantity,order_multiple}',
      case when coalesce(variant.wholesale_price, product.wholesale_price) is null then '{retail,preorder}'::text[]
        else '{retail,wholesale,preorder}' end, true, 999999
    from jsonb_to_recordset(p_goods) wanted ("productId" uuid, "variantId" uuid)
    join public.korvel_products product on product.branch_id = p_branch_id and product.id = "productId"
    left join public.korvel_variants variant on variant.business_id = product.business_id and variant.id = "variantId"
    where store is not null and ("variantId" is null or variant.id is not null)
    on conflict (store_id, product_id, variant_identity) do update set published = excluded.published, updated_at = now();
  end if;
  get diagnostics done = row_count;
  return jsonb_build_object('published', done);
end
$$;

-- Opens a branch's shop, or changes of it what is given. `isNew`: whoever opens one doesn't know yet that there is one, and leaves it as
-- it is.
create function public.korvel_save_shop(p_branch_id uuid, p_shop text, p_changes jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  business uuid;
  link constant text := p_changes ->> 'slug';
  options constant jsonb := coalesce(p_changes -> 'settings', '{}');
  is_kept boolean;
  saved jsonb;
begin
  perform korvel.need(p_branch_id, 'customer_experience.manage', 'store_profile.manage');
  if link !~ '^[a-z0-9]+(-[a-z0-9]+)*$' or length(link) > 64 then
    return '{"error": "Store link may contain lowercase letters, numbers, and single hyphens only."}';
  end if;
  select business_id into business from public.korvel_branches where id = p_branch_id;
  if p_shop = 'online' then
    insert into public.korvel_online_stores as known (business_id, branch_id, slug, display_name)
    values (business, p_branch_id, coalesce(link, 'store-' || p_branch_id), coalesce(nullif(btrim(p_changes ->> 'display_name'), ''), 'Korvel Online'))
    on conflict (business_id, branch_id) do nothing;
    is_kept := not found and p_changes ? 'isNew';
    update public.korvel_online_stores known set
      slug = coalesce(link, slug), display_name = coalesce(nullif(btrim(p_changes ->> 'display_name'), ''), display_name),
      status = coalesce(p_changes ->> 'status', status), updated_at = now(),
      description = case when p_changes ? 'description' then nullif(btrim(p_changes ->> 'description'), '') else description end,
      contact_phone = case when p_changes ? 'contact_phone' then nullif(btrim(p_changes ->> 'contact_phone'), '') else contact_phone end,
      pickup_address = case when p_changes ? 'pickup_address' then nullif(btrim(p_changes ->> 'pickup_address'), '')
        else pickup_address end,
      settings = known.settings || options || case when options ? 'theme'
        then jsonb_build_object('theme', coalesce(known.settings -> 'theme', '{}') || (options -> 'theme')) else '{}' end
    where known.business_id = business and branch_id = p_branch_id and not is_kept returning to_jsonb(known) into saved;
  else
    insert into public.korvel_distribution_stores as known (business_id, branch_id, slug, display_name)
    values (business, p_branch_id, coalesce(link, 'store-' || p_branch_id),
      coalesce(nullif(btrim(p_changes ->> 'display_name'), ''), 'Korvel Storefront'))
    on conflict (business_id, branch_id) do nothing;
    is_kept := not found and p_changes ? 'isNew';
    update public.korvel_distribution_stores known set
      slug = coalesce(link, slug), display_name = coalesce(nullif(btrim(p_changes ->> 'display_name'), ''), display_name),
      status = coalesce(p_changes ->> 'status', status), updated_at = now(),
      description = case when p_changes ? 'description' then nullif(btrim(p_changes ->> 'description'), '') else description end,
      contact_phone = case when p_changes ? 'contact_phone' then nullif(btrim(p_changes ->> 'contact_phone'), '') else contact_phone end,
      pickup_address = case when p_changes ? 'pickup_address' then nullif(btrim(p_changes ->> 'pickup_address'), '')
        else pickup_address end
    where known.business_id = business and branch_id = p_branch_id and not is_kept returning to_jsonb(known) into saved;
  end if;
  return jsonb_build_object('store', saved);
exception when unique_violation then
  return '{"error": "link_taken"}';
end
$$;

-- What can be ordered of the goods that a list shows just now.
drop function public.korvel_online_stock(uuid);
create function public.korvel_online_stock(p_branch_id uuid, p_ids uuid[]) returns table (publication_id uuid, available_to_order numeric)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform korvel.need(p_branch_id, 'customer_experience.manage', 'store_profile.manage');
  return query select id, coalesce(korvel.available_online(listing), 0)
  from public.korvel_online_publications listing where branch_id = p_branch_id and id = any(p_ids[:200]);
end
$$;
grant execute on function public.korvel_publish_goods, public.korvel_save_shop, public.korvel_online_stock to authenticated;

alter table public.korvel_online_order_lines add updated_at timestamptz not null default now();
alter table public.korvel_distribution_order_lines add updated_at timestamptz not null default now();
alter table public.korvel_courier_bookings add updated_at timestamptz not null default now();

-- Devices of those who run the shops keep what is in them, and hear of an order within a moment.
do $$
declare
  name text;
begin
  foreach name in array array[
    'korvel_online_stores', 'korvel_online_publications', 'korvel_online_orders', 'korvel_online_order_lines',
    'korvel_distribution_stores', 'korvel_distribution_publications', 'korvel_distribution_orders', 'korvel_distribution_order_lines',
    'korvel_courier_bookings'
  ] loop
    execute format('alter table public.%I add unique (business_id, id)', name);
    update korvel.kinds set dataset = 'shops' where table_name = name;
    perform korvel.sync_table(name, '{shops}');
  end loop;
end
$$;
-- Their links are printed and hang in the street.
update korvel.kinds set survives_reset = true where table_name in ('korvel_online_stores', 'korvel_distribution_stores');


-- A courier is booked by hand: the same press twice is one booking, and a name or a number that was mistyped is put right.
create or replace function public.korvel_book_courier(p_booking jsonb) returns jsonb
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
  ) on conflict (business_id, idempotency_key) do update set
    courier_name = coalesce(excluded.courier_name, known.courier_name),
    courier_phone = case when p_booking ? 'courierPhone' then excluded.courier_phone else known.courier_phone end,
    tracking_number = case when p_booking ? 'trackingNumber' then excluded.tracking_number else known.tracking_number end,
    quoted_fee = coalesce(excluded.quoted_fee, known.quoted_fee), final_fee = coalesce(excluded.final_fee, known.final_fee),
    notes = case when p_booking ? 'notes' then excluded.notes else known.notes end, updated_at = now()
  returning * into booking;
  update public.korvel_online_orders set
    courier_provider = coalesce(booking.courier_name, 'manual'), courier_tracking_number = booking.tracking_number, updated_at = now()
  where id = wanted;
  update public.korvel_distribution_orders set
    courier_provider = coalesce(booking.courier_name, 'manual'), courier_tracking_number = booking.tracking_number, updated_at = now()
  where id = wanted;
  return jsonb_build_object('booking', to_jsonb(booking));
end
$$;

-- Whether customers can order at this hour. Until after midnight is a time of the next day; without hours it is always.
create function korvel.is_open_now(p_settings jsonb) returns boolean language plpgsql stable set search_path = '' as $$
declare
  hour constant text := to_char(now() at time zone 'Asia/Manila', 'HH24:MI');
  opens constant text := nullif(p_settings ->> 'open_from', '');
  closes constant text := nullif(p_settings ->> 'open_until', '');
begin
  return case when opens is null or closes is null or opens = closes then true
    when opens < closes then hour >= opens and hour < closes
    else hour >= opens or hour < closes end;
end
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
      'publications', (
        select coalesce(jsonb_agg(jsonb_build_object(
          'id', listing.id, 'title', title, 'description', description, 'imageUrl', korvel.picture_name(image_url),
          'price', price, 'compareAtPrice', compare_at_price, 'availableToOrder', korvel.available_online(listing)
        ) order by sort_order, title), '[]')
        from public.korvel_online_publications listing
        where listing.business_id = store.business_id and listing.branch_id = store.branch_id and published
      )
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
