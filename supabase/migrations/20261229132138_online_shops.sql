-- Shops that customers open by a link, without an account: one for everybody, one for those who sell on. What they see and what they
-- order goes through two procedures that only the edge functions may call. Price, stock and total are worked out here.

create table public.korvel_online_stores (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  -- The end of the shop's link.
  slug text not null unique,
  display_name text not null,
  description text,
  status text not null default 'draft' check (status in ('draft', 'published', 'paused')),
  contact_phone text,
  pickup_address text,
  settings jsonb not null default '{}',
  updated_at timestamptz not null default now(),
  unique (business_id, branch_id),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_online_publications (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  product_id uuid not null,
  variant_id uuid,
  -- The variant, or the product where it has none.
  variant_identity uuid not null,
  published boolean not null default false,
  title text not null,
  description text,
  image_url text,
  price numeric not null check (price >= 0),
  compare_at_price numeric,
  sort_order numeric not null default 0,
  updated_at timestamptz not null default now(),
  unique (business_id, branch_id, product_id, variant_identity),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_online_orders (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  store_id uuid not null,
  order_number text not null,
  status text not null default 'pending_store_approval' check (status in (
    'pending_store_approval', 'confirmed', 'picking', 'packed', 'ready_for_pickup', 'awaiting_courier', 'out_for_delivery',
    'delivered', 'completed', 'rejected', 'cancelled', 'refunded'
  )),
  payment_method text not null,
  payment_status text not null default 'unpaid',
  fulfilment_method text not null check (fulfilment_method in ('pickup', 'store_delivery', 'courier')),
  customer_name text not null,
  customer_email text,
  customer_phone text not null,
  delivery_address text,
  delivery_notes text,
  subtotal numeric not null,
  delivery_fee numeric not null default 0,
  discount_total numeric not null default 0,
  total numeric not null,
  checkout_url text,
  payment_reference text,
  courier_provider text,
  courier_tracking_number text,
  -- Until then its goods are kept for it, whether the shop has answered or not.
  expires_at timestamptz,
  submitted_at timestamptz not null default now(),
  approved_at timestamptz,
  completed_at timestamptz,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_online_orders (branch_id, submitted_at desc);

create table public.korvel_online_order_lines (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  order_id uuid not null references public.korvel_online_orders on delete cascade,
  product_id uuid not null,
  variant_id uuid,
  product_name text not null,
  sku text,
  barcode text,
  image_url text,
  quantity numeric not null check (quantity > 0),
  unit_price numeric not null,
  line_total numeric not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_online_order_lines (order_id);
create index on public.korvel_online_order_lines (business_id, branch_id, product_id);

create table public.korvel_distribution_stores (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  slug text not null unique,
  display_name text not null,
  description text,
  contact_phone text,
  pickup_address text,
  status text not null default 'draft' check (status in ('draft', 'published', 'paused')),
  allow_guest_ordering boolean not null default true,
  allow_optional_registration boolean not null default true,
  updated_at timestamptz not null default now(),
  unique (business_id, branch_id),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_distribution_publications (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  store_id uuid not null references public.korvel_distribution_stores on delete cascade,
  product_id uuid not null,
  variant_id uuid,
  -- The variant, or the product where it has none.
  variant_identity uuid not null,
  published boolean not null default false,
  title text not null,
  description text,
  image_url text,
  wholesale_price numeric not null check (wholesale_price >= 0),
  -- The owner's alone.
  internal_cost numeric,
  stock_on_hand numeric,
  sales_modes text[] not null default '{retail}',
  allow_preorder boolean not null default false,
  minimum_quantity numeric not null default 1,
  order_multiple numeric not null default 1,
  available_to_order numeric not null default 0,
  sort_order numeric not null default 0,
  updated_at timestamptz not null default now(),
  unique (store_id, product_id, variant_identity),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_distribution_orders (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  store_id uuid not null,
  order_number text not null,
  status text not null default 'submitted',
  customer_id uuid,
  customer_name text not null,
  business_name text not null,
  customer_phone text not null,
  customer_email text,
  delivery_address text not null,
  delivery_notes text,
  requested_subtotal numeric not null,
  delivered_subtotal numeric,
  submitted_at timestamptz not null default now(),
  reconciled_at timestamptz,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_distribution_orders (branch_id, submitted_at desc);

create table public.korvel_distribution_order_lines (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  order_id uuid not null references public.korvel_distribution_orders on delete cascade,
  product_id uuid not null,
  variant_id uuid,
  product_name text not null,
  sku text,
  barcode text,
  requested_quantity numeric not null check (requested_quantity > 0),
  requested_unit_price numeric not null,
  requested_line_total numeric not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_distribution_order_lines (order_id);
create index on public.korvel_distribution_order_lines (business_id, branch_id, product_id);

create function korvel.identify_variant() returns trigger language plpgsql set search_path = '' as $$
begin
  new.variant_identity := coalesce(new.variant_id, new.product_id);
  return new;
end
$$;
create trigger identify_variant before insert or update on public.korvel_online_publications
  for each row execute function korvel.identify_variant();
create trigger identify_variant before insert or update on public.korvel_distribution_publications
  for each row execute function korvel.identify_variant();

select korvel.record_table(name, null, '{
  "read": ["customer_experience.manage", "store_profile.manage"],
  "add": ["customer_experience.manage", "store_profile.manage"],
  "change": ["customer_experience.manage", "store_profile.manage"], "remove": []
}') from unnest(array[
  'korvel_online_stores', 'korvel_online_publications', 'korvel_distribution_stores', 'korvel_distribution_publications'
]) name;
-- Customers make them, and the procedures below change them.
select korvel.record_table(name, null, '{
  "read": ["customer_experience.manage", "store_profile.manage"], "add": [], "change": [], "remove": []
}') from unnest(array[
  'korvel_online_orders', 'korvel_online_order_lines', 'korvel_distribution_orders', 'korvel_distribution_order_lines'
]) name;

-- What opens an order to whoever made it, as a hash: staff see orders and can't open their customers' pages. A key that comes again
-- is an answer that got lost, and no second order.
create table korvel.shop_orders (
  store_id uuid not null,
  idempotency_key text not null,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  order_id uuid not null unique,
  token_hash bytea not null,
  sender_hash bytea not null,
  ordered_at timestamptz not null default now(),
  primary key (store_id, idempotency_key)
);
create index on korvel.shop_orders (store_id, sender_hash, ordered_at);
alter table korvel.shop_orders enable row level security;

-- The order that the token opens, found by its id or, where the answer with that got lost, by its key.
create function korvel.own_order(p_request jsonb) returns korvel.shop_orders language sql stable set search_path = '' as $$
  select own from korvel.shop_orders own
  where (order_id = korvel.uuid_or_null(p_request ->> 'orderId')
      or p_request ->> 'orderId' is null and idempotency_key = p_request ->> 'idempotencyKey')
    and token_hash = sha256(convert_to(p_request ->> 'accessToken', 'utf8'))
  limit 1
$$;

-- Whoever sends junk fills up what their own address may do, and keeps nobody else out. Call it when the shop is locked.
create function korvel.too_many_orders(p_store_id uuid, p_sender text) returns boolean
language sql stable set search_path = '' as $$
  select count(*) >= 20 from korvel.shop_orders
  where store_id = p_store_id and sender_hash = korvel.hash_of(p_sender) and ordered_at > now() - interval '1 hour'
$$;

-- Whoever has one address of the newer kind has as many more as they like, all with the same beginning.
create function korvel.line_of(p_address text) returns text language plpgsql immutable set search_path = '' as $$
begin
  return case when p_address like '%:%' then host(network(set_masklen(p_address::inet, 64))) else p_address end;
exception when invalid_text_representation then
  return p_address;
end
$$;

create function korvel.setting_on(p_settings jsonb, p_name text, p_usual boolean) returns boolean
language sql immutable set search_path = '' as $$
  select case when p_usual then p_settings -> p_name is distinct from 'false' else p_settings -> p_name is not distinct from 'true' end
$$;

create function korvel.setting_number(p_settings jsonb, p_name text) returns numeric
language sql immutable set search_path = '' as $$
  select case when jsonb_typeof(p_settings -> p_name) = 'number' then (p_settings ->> p_name)::numeric end
$$;

-- Whether a till has called a line off, or its whole order.
create function korvel.is_called_off(p_order jsonb, p_line_id uuid) returns boolean language sql immutable set search_path = '' as $$
  select jsonb_path_exists(p_order, 'lax $.changes[*] ? (!exists(@.of) && @.set.stage == "cancelled")') or jsonb_path_exists(
    p_order, 'lax $.changes[*] ? (@.of[*] == $line && @.set.cancelled == true)', jsonb_build_object('line', p_line_id)
  )
$$;

-- How many of something are promised to orders that the shop has yet to hand out: both shops of a branch sell from one shelf. Once a
-- till has taken the goods out of the stock, or has called them off, nothing is kept for them any more.
create function korvel.promised(p_business_id uuid, p_branch_id uuid, p_product_id uuid, p_variant_id uuid) returns numeric
language sql stable set search_path = '' as $$
  select coalesce((
    select sum(requested_quantity) from public.korvel_distribution_order_lines line
    join public.korvel_distribution_orders wanted on wanted.business_id = line.business_id and wanted.id = line.order_id
    where line.business_id = p_business_id and line.branch_id = p_branch_id and line.product_id = p_product_id
      and line.variant_id is not distinct from p_variant_id
      -- A request that nobody has answered keeps its goods for an hour.
      and (wanted.status = 'submitted' and wanted.submitted_at > now() - interval '1 hour'
        or wanted.status in ('confirmed', 'picking', 'loaded'))
  ), 0) + coalesce(sum(line.quantity), 0)
  from public.korvel_online_order_lines line
  join public.korvel_online_orders wanted on wanted.business_id = line.business_id and wanted.id = line.order_id
  left join public.korvel_orders known on known.business_id = line.business_id and known.id = line.order_id
  where line.business_id = p_business_id and line.branch_id = p_branch_id and line.product_id = p_product_id
    and line.variant_id is not distinct from p_variant_id
    and case wanted.status
      when 'pending_store_approval' then wanted.expires_at > now()
      else wanted.status not in ('completed', 'rejected', 'cancelled', 'refunded')
    end
    and not coalesce(
      korvel.is_called_off(known.record, line.id)
        or jsonb_path_exists(known.record, 'lax $.turns[*] ? (@.lineId == $line)', jsonb_build_object('line', line.id)), false
    )
$$;

-- What customers can order now. A dish is made when it is wanted: there is no number of them.
create function korvel.available_online(listing public.korvel_online_publications) returns numeric
language sql stable set search_path = '' as $$
  select case
    when product.status <> 'active' or product.availability <> 'available' or variant.status <> 'active'
      or variant.availability <> 'available' or listing.variant_id is not null and variant.id is null then 0
    when product.inventory_policy <> 'direct' then 99
    else greatest(0, floor(
      coalesce(level.current_stock, 0) - coalesce(korvel.setting_number(store.settings, 'safety_stock'), 0)
        - korvel.promised(listing.business_id, listing.branch_id, listing.product_id, listing.variant_id)
    ))
  end
  from public.korvel_products product
  left join public.korvel_variants variant on variant.business_id = product.business_id and variant.id = listing.variant_id
  left join public.korvel_inventory level on level.business_id = listing.business_id and level.branch_id = listing.branch_id
    and level.local_id = listing.product_id || ':' || coalesce(listing.variant_id::text, 'base')
  left join public.korvel_online_stores store on store.business_id = listing.business_id and store.branch_id = listing.branch_id
  where product.business_id = listing.business_id and product.id = listing.product_id
$$;

-- The same for the owner's list: it follows each sale, so that no record could say it.
create function public.korvel_online_stock(p_branch_id uuid) returns table (publication_id uuid, available_to_order numeric)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform korvel.need(p_branch_id, 'customer_experience.manage', 'store_profile.manage');
  return query select id, coalesce(korvel.available_online(listing), 0)
  from public.korvel_online_publications listing where branch_id = p_branch_id;
end
$$;

-- A photo stands in its record, up to 100 KB of text: pages fetch each by itself, and only what somebody scrolls to.
create function korvel.picture_name(p_image text) returns text language sql immutable set search_path = '' as $$
  select case when p_image like 'data:image/%' then 'photo:' || left(md5(p_image), 8) else nullif(p_image, '') end
$$;

create function korvel.shop_head(p_business_id uuid) returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'businessName', business_name, 'businessVertical', business_vertical,
    'logoUrl', settings #>> '{receiptProfile,logoUrl}'
  ) from public.korvel_businesses where id = p_business_id
$$;

-- With what a customer can pay from afar: the wallets that the shop has set up.
create function korvel.wallets_of(p_branch_id uuid) returns jsonb language sql stable set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'name', label, 'accountName', wallet -> (key || '_account_name'), 'accountNumber', wallet -> (key || '_account_number'),
    'qrImage', wallet -> (key || '_qr_image'), 'notes', wallet -> (key || '_notes')
  )), '[]')
  from (values ('gcash', 'GCash'), ('maya', 'Maya')) known (key, label), lateral korvel.wallet_of(p_branch_id, key) wallet
  where wallet -> key = 'true'
$$;

create function korvel.online_order(p_order_id uuid) returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'id', wanted.id, 'orderNumber', order_number, 'status', status, 'paymentMethod', payment_method,
    'paymentStatus', payment_status, 'fulfilmentMethod', fulfilment_method, 'subtotal', subtotal, 'deliveryFee', delivery_fee,
    'discountTotal', discount_total, 'total', total, 'checkoutUrl', checkout_url, 'courierProvider', courier_provider,
    'courierTrackingNumber', courier_tracking_number, 'expiresAt', expires_at, 'submittedAt', submitted_at,
    'lines', (
      select jsonb_agg(jsonb_build_object(
        'id', line.id, 'productName', product_name, 'quantity', quantity, 'unitPrice', unit_price, 'lineTotal', line_total
      ) order by product_name) from public.korvel_online_order_lines line
      where line.business_id = wanted.business_id and line.order_id = wanted.id
    ),
    -- Nobody pays before the shop has said that it has the goods.
    'payTo', case when payment_method = 'qrph' and payment_status = 'unpaid'
      and status not in ('pending_store_approval', 'rejected', 'cancelled', 'refunded') then korvel.wallets_of(branch_id) end
  ) from public.korvel_online_orders wanted where id = p_order_id
$$;

-- What is wanted of each listing, whole numbers alone; a listing named twice is one line.
create function korvel.wanted_lines(p_lines jsonb) returns table (publication uuid, quantity numeric)
language sql immutable set search_path = '' as $$
  select korvel.uuid_or_null(line ->> 'publicationId'), sum((line ->> 'quantity')::numeric)
  from jsonb_array_elements(case when jsonb_typeof(p_lines) = 'array' then p_lines else '[]' end) line
  where jsonb_typeof(line -> 'quantity') = 'number'
  group by 1
$$;

create function korvel.fault_of_order(p_request jsonb) returns text language sql immutable set search_path = '' as $$
  select case
    when octet_length(p_request::text) > 16384 or jsonb_array_length(p_request -> 'lines') > 100 then 'This order is too long.'
    when coalesce(p_request ->> 'idempotencyKey', '') = '' or length(coalesce(p_request ->> 'accessToken', '')) < 30
      then 'The order was not created.'
    when coalesce(btrim(p_request ->> 'customerName'), '') = ''
      or length(regexp_replace(coalesce(p_request ->> 'customerPhone', ''), '\D', '', 'g')) < 7
      then 'Enter your name and a valid phone number.'
    when not exists (select from korvel.wanted_lines(p_request -> 'lines')) or exists (
      select from korvel.wanted_lines(p_request -> 'lines')
      where publication is null or quantity < 1 or quantity > 999999 or quantity <> trunc(quantity)
    ) then 'Choose what you want to order.'
  end
$$;

create function public.korvel_online_storefront(p_request jsonb, p_sender text) returns jsonb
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
      'pickupAddress', store.pickup_address, 'isOpen', store.status = 'published',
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
  elsif store.status <> 'published' then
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

-- The photo of something that a shop shows.
create function public.korvel_shop_picture(p_listing_id uuid) returns text
language sql stable security definer set search_path = '' as $$
  select image_url from public.korvel_online_publications listing
  join public.korvel_online_stores store using (business_id, branch_id)
  where listing.id = p_listing_id and published and store.status <> 'draft'
  union all
  select image_url from public.korvel_distribution_publications listing
  join public.korvel_distribution_stores store on store.business_id = listing.business_id and store.id = store_id
  where listing.id = p_listing_id and published and store.status <> 'draft'
  limit 1
$$;

-- What the shop decides. A confirmed order becomes one like the others, under the same id: tills see it, and a sale pays it.

create function korvel.accept_online_order(p_order public.korvel_online_orders) returns void
language plpgsql security definer set search_path = '' as $$
declare
  made constant text := to_char(now() at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"');
  item constant jsonb := jsonb_build_object('seq', 1, 'at', made, 'deviceId', 'cloud');
  lines jsonb;
begin
  select jsonb_agg(item || jsonb_strip_nulls(jsonb_build_object(
    'id', line.id, 'catalogItemId', coalesce(line.variant_id, line.product_id), 'productId', line.product_id,
    'variantId', line.variant_id, 'name', product_name, 'sku', line.sku, 'barcode', line.barcode, 'unit', product.unit,
    'baseUnit', product.unit, 'quantity', quantity, 'unitPrice', unit_price, 'retailPrice', unit_price, 'agreedPrice', true,
    'itemKind', product.item_kind, 'inventoryPolicy', product.inventory_policy,
    'station', case when product.item_kind = 'menu_item' or product.inventory_policy = 'recipe' then 'kitchen' end
  ))) into lines
  from public.korvel_online_order_lines line
  left join public.korvel_products product on product.business_id = line.business_id and product.id = line.product_id
  where line.business_id = p_order.business_id and line.order_id = p_order.id;
  if p_order.delivery_fee > 0 then
    lines := lines || jsonb_build_array(item || jsonb_build_object(
      'id', p_order.id || ':delivery', 'catalogItemId', p_order.id || ':delivery', 'productId', p_order.id || ':delivery',
      'name', 'Delivery fee', 'quantity', 1, 'unitPrice', p_order.delivery_fee, 'inventoryPolicy', 'none',
      'charge', jsonb_build_object('id', p_order.id || ':delivery', 'label', 'Delivery fee', 'amount', p_order.delivery_fee)
    ));
  end if;
  insert into public.korvel_orders (id, business_id, branch_id, record) values (
    p_order.id, p_order.business_id, p_order.branch_id, jsonb_build_object(
      'id', p_order.id, 'businessId', p_order.business_id, 'branchId', p_order.branch_id, 'kind', 'online',
      'vertical', (select business_vertical from public.korvel_businesses where id = p_order.business_id),
      'number', p_order.order_number, 'createdAt', made, 'updatedAt', made, 'deviceId', 'cloud',
      'resetEpoch', (public.korvel_get_branch_reset_epoch(p_order.business_id, p_order.branch_id) -> 'resetEpoch'),
      'lines', lines, 'sends', '[]'::jsonb, 'payments', '[]'::jsonb, 'releases', '[]'::jsonb, 'turns', '[]'::jsonb,
      'receipts', '[]'::jsonb,
      'changes', jsonb_build_array(item || jsonb_build_object('id', p_order.id || ':customer', 'set', jsonb_strip_nulls(
        jsonb_build_object(
          'customerName', p_order.customer_name, 'customerPhone', p_order.customer_phone, 'orderType', 'takeout',
          'fulfillmentType', case p_order.fulfilment_method when 'pickup' then 'pickup' else 'delivery' end,
          'note', nullif(concat_ws(' · ', p_order.delivery_address, p_order.delivery_notes), '')
        )
      )))
    )
  ) on conflict do nothing;
end
$$;

create function public.korvel_online_order_action(
  p_business_id uuid, p_branch_id uuid, p_order_id uuid, p_action text, p_status text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  steps constant text[] := array[
    'confirmed', 'picking', 'packed', 'ready_for_pickup', 'awaiting_courier', 'out_for_delivery', 'delivered', 'completed'
  ];
  wanted public.korvel_online_orders;
  next constant text := case p_action when 'approve' then 'confirmed' when 'reject' then 'rejected' else p_status end;
begin
  perform korvel.need(p_branch_id, 'customer_experience.manage', 'store_profile.manage');
  perform pg_advisory_xact_lock(hashtextextended('online orders of ' || p_branch_id, 0));
  select * into wanted from public.korvel_online_orders
  where business_id = p_business_id and branch_id = p_branch_id and id = p_order_id for update;
  if wanted.id is null then
    return '{"error": "This order is not here any more."}';
  elsif wanted.status = next then
    -- The first answer got lost.
    return jsonb_build_object('order', korvel.online_order(wanted.id));
  elsif p_action in ('approve', 'reject') then
    if wanted.status <> 'pending_store_approval' then
      return '{"error": "This order was already decided."}';
    end if;
  elsif p_action is distinct from 'status'
    or coalesce(array_position(steps, next) <= array_position(steps, wanted.status), true)
  then
    return '{"error": "An order only moves forward."}';
  end if;
  if p_action = 'approve' then
    -- After its time the goods may have gone to somebody else.
    if wanted.expires_at <= now() and exists (
      select from public.korvel_online_order_lines line join public.korvel_products product
        on product.business_id = line.business_id and product.id = line.product_id and inventory_policy = 'direct'
      left join public.korvel_inventory level on level.business_id = line.business_id and level.branch_id = line.branch_id
        and level.local_id = line.product_id || ':' || coalesce(line.variant_id::text, 'base')
      where line.business_id = wanted.business_id and line.order_id = wanted.id and line.quantity > coalesce(current_stock, 0)
        - korvel.promised(line.business_id, line.branch_id, line.product_id, line.variant_id)
    ) then
      return '{"error": "Its goods were kept for a while and have been sold since."}';
    end if;
    perform korvel.accept_online_order(wanted);
  end if;
  update public.korvel_online_orders set
    status = next, updated_at = now(), approved_at = case p_action when 'approve' then now() else approved_at end,
    completed_at = case next when 'completed' then now() else completed_at end
  where business_id = wanted.business_id and id = wanted.id;
  return jsonb_build_object('order', korvel.online_order(wanted.id));
end
$$;

-- What tills do with the order, its customer sees.
create function korvel.follow_online_order() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  paid constant numeric := (
    select coalesce(sum((payment ->> 'amount')::numeric + coalesce((payment ->> 'allowance')::numeric, 0)), 0)
    from jsonb_array_elements(new.record -> 'payments') payment
  );
begin
  update public.korvel_online_orders set
    payment_status = case when paid >= total then 'paid' else 'unpaid' end, updated_at = now(),
    status = case
      when not exists (
        select from public.korvel_online_order_lines line
        where line.business_id = new.business_id and line.order_id = new.id and not korvel.is_called_off(new.record, line.id)
      ) then 'cancelled'
      else status
    end
  where business_id = new.business_id and id = new.id and status not in ('completed', 'cancelled', 'refunded');
  return null;
end
$$;
create trigger follow_online_order after update on public.korvel_orders
  for each row when (new.record ->> 'kind' = 'online') execute function korvel.follow_online_order();

grant execute on function public.korvel_online_order_action, public.korvel_online_stock to authenticated;
