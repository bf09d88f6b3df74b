-- Customers who join by themselves, on the poster's page or after a wholesale order.

-- Everybody gets a new, empty card. Whoever types a number that is known here does the same work and hears the same answer after the
-- same time: nobody learns who is a customer. The number stays with the one who had it, so that nothing that is theirs is written
-- down for the newcomer; staff read on the new card whose number it is.
create function korvel.welcome_customer(
  p_business_id uuid, p_branch_id uuid, p_name text, p_phone text, p_email text, p_kind text, p_business_name text default null
) returns public.korvel_customer_passes language plpgsql security definer set search_path = '' as $$
declare
  customer constant uuid := gen_random_uuid();
  known public.korvel_customers;
  pass public.korvel_customer_passes;
begin
  select * into known from public.korvel_customers other
  where business_id = p_business_id and status = 'active' and (
    length(korvel.digits_of(p_phone)) >= 7 and korvel.digits_of(phone) = korvel.digits_of(p_phone)
    or nullif(lower(trim(p_email)), '') = lower(trim(email))
  ) order by created_at limit 1;
  insert into public.korvel_customers (
    id, business_id, branch_id, customer_name, phone, email, notes, price_tier, customer_kind, business_name,
    distribution_access_enabled
  ) values (
    customer, p_business_id, p_branch_id, trim(p_name),
    case when known.id is null then left(nullif(trim(p_phone), ''), 40) end,
    case when known.id is null then left(nullif(trim(p_email), ''), 160) end,
    'Gave the number or e-mail of ' || known.customer_name || ': ' || left(concat_ws(', ', nullif(trim(p_phone), ''), trim(p_email)), 200),
    case p_kind when 'store_owner' then 'wholesale' else 'retail' end, p_kind, left(trim(p_business_name), 120),
    p_kind = 'store_owner'
  );
  insert into public.korvel_customer_events (id, business_id, branch_id, customer_id, type, title, details, created_at) values (
    gen_random_uuid(), p_business_id, p_branch_id, customer, 'registered_online', 'Registered Online',
    jsonb_build_object('sameNumberAs', known.id), now()
  );
  insert into public.korvel_customer_passes (id, business_id, branch_id, customer_id, public_token)
  values (gen_random_uuid(), p_business_id, p_branch_id, customer, gen_random_uuid())
  returning * into pass;
  return pass;
end
$$;

create or replace function public.korvel_public_register_customer_rewards(
  p_public_token uuid, p_customer_name text, p_email text default null, p_phone text default null,
  p_program_ids uuid[] default '{}', p_membership_payment_method text default null,
  p_membership_payment_reference text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  portal constant public.korvel_customer_registration_portals := korvel.portal_of(p_public_token);
  pass public.korvel_customer_passes;
  added text[];
begin
  if portal.id is null then
    raise exception 'portal_not_found' using errcode = '42501';
  elsif octet_length(concat(p_customer_name, p_email, p_phone, p_program_ids, p_membership_payment_reference)) > 8192 then
    raise exception 'This is too long.';
  elsif coalesce(trim(p_customer_name), '') = '' or length(p_customer_name) > 120 then
    raise exception 'Enter your name.';
  elsif length(korvel.digits_of(p_phone)) not between 7 and 15 and coalesce(p_email, '') !~ '^[^\s@]{1,64}@[^\s@]+\.[^\s@]+$' then
    raise exception 'Enter your phone number or e-mail address.';
  end if;
  perform korvel.count_registration(portal.business_id);
  pass := korvel.welcome_customer(portal.business_id, portal.branch_id, p_customer_name, p_phone, p_email, 'regular');
  with joined as (
    insert into public.korvel_customer_program_enrollments (
      id, business_id, branch_id, customer_id, program_id, card_number, status, joined_at, payment_method,
      payment_reference, payment_submitted_at
    )
    select gen_random_uuid(), portal.business_id, portal.branch_id, pass.customer_id, program.id, korvel.new_claim_code('ZDR-'),
      case program_type when 'membership' then 'pending_payment' else 'active' end, now(),
      case program_type when 'membership'
        then case p_membership_payment_method when 'qr_payment' then 'qr_payment' else 'counter_cash' end
      end,
      case program_type when 'membership' then left(nullif(trim(p_membership_payment_reference), ''), 80) end,
      case program_type when 'membership' then now() end
    from korvel.open_programs(portal) program where program.id = any(p_program_ids)
    returning program_id
  )
  select array_agg(program_type order by program_type) into added
  from joined join public.korvel_customer_reward_programs program
    on program.business_id = portal.business_id and program.id = program_id;
  return jsonb_build_object(
    'publicPassToken', pass.public_token, 'addedProgramKinds', coalesce(to_jsonb(added), '[]'), 'existingProgramKinds', '[]'::jsonb
  );
end
$$;

-- Where a store owner orders wholesale, on their card.
create function public.korvel_public_distribution_access_lookup(p_public_token uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('slug', store.slug, 'displayName', store.display_name, 'businessName', customer.business_name)
  from korvel.pass_of(p_public_token) pass
  join public.korvel_customers customer on customer.business_id = pass.business_id and customer.id = pass.customer_id
    and customer.distribution_access_enabled
  join public.korvel_distribution_stores store on store.business_id = pass.business_id and store.branch_id = pass.branch_id
    and store.status = 'published'
$$;
grant execute on function public.korvel_public_distribution_access_lookup to anon, authenticated;

-- The wholesale store.

-- What there is of a wholesale item: never more than the owner offers, nor than lies there.
create function korvel.stock_for_stores(
  listing public.korvel_distribution_publications, out on_hand numeric, out orderable numeric
) language sql stable set search_path = '' as $$
  select greatest(0, least(listing.stock_on_hand, there)),
    case when listing.allow_preorder then 999999 else greatest(0, least(listing.stock_on_hand, listing.available_to_order, floor(there
      - korvel.promised(listing.business_id, listing.branch_id, listing.product_id, listing.variant_id)))) end
  from (
    select coalesce((
      select current_stock from public.korvel_inventory
      where business_id = listing.business_id and branch_id = listing.branch_id
        and local_id = listing.product_id || ':' || coalesce(listing.variant_id::text, 'base')
    ), 0) as there
  ) level
$$;

create function korvel.distribution_order(p_order_id uuid) returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'id', wanted.id, 'orderNumber', order_number, 'status', status, 'businessName', business_name,
    'requestedSubtotal', requested_subtotal, 'deliveredSubtotal', delivered_subtotal, 'submittedAt', submitted_at,
    'lines', (
      select jsonb_agg(jsonb_build_object(
        'id', line.id, 'productName', product_name, 'requestedQuantity', requested_quantity,
        'requestedUnitPrice', requested_unit_price, 'requestedLineTotal', requested_line_total
      ) order by product_name) from public.korvel_distribution_order_lines line
      where line.business_id = wanted.business_id and line.order_id = wanted.id
    )
  ) from public.korvel_distribution_orders wanted where id = p_order_id
$$;

create function public.korvel_distribution_storefront(p_request jsonb, p_sender text) returns jsonb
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
      'products', (
        select coalesce(jsonb_agg(jsonb_build_object(
          'id', listing.id, 'title', title, 'description', description, 'imageUrl', korvel.picture_name(image_url),
          'wholesalePrice', wholesale_price, 'minimumQuantity', greatest(1, minimum_quantity),
          'orderMultiple', greatest(1, order_multiple), 'stockOnHand', on_hand, 'availableToOrder', orderable,
          'allowPreorder', allow_preorder
        ) order by sort_order, title), '[]')
        from public.korvel_distribution_publications listing, korvel.stock_for_stores(listing)
        where listing.business_id = store.business_id and listing.store_id = store.id and published
      )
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

-- A page whose answer got lost asks for the reward again: it gets the code that is open already, and no points are put aside twice.

create or replace function public.korvel_public_claim_customer_program_reward(
  p_public_token uuid, p_program_id uuid, p_catalog_item_id text
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  pass constant public.korvel_customer_passes := korvel.require_pass(p_public_token);
  card public.korvel_customer_program_enrollments;
  claim public.korvel_reward_claims;
begin
  select * into card from public.korvel_customer_program_enrollments
  where business_id = pass.business_id and customer_id = pass.customer_id and program_id = p_program_id;
  perform korvel.hold_claims(pass.customer_id);
  select * into claim from public.korvel_reward_claims open
  where business_id = pass.business_id and enrollment_id = card.id and item_id = p_catalog_item_id and korvel.is_open(open)
  order by created_at limit 1;
  if claim.id is null then
    claim := korvel.claim_card_reward(card, p_catalog_item_id);
  end if;
  return to_jsonb(claim) - '{business_id,branch_id,customer_id,snapshot}'::text[];
end
$$;

create or replace function public.korvel_public_claim_loyalty_reward(p_public_token uuid, p_reward_id uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  pass constant public.korvel_customer_passes := korvel.require_pass(p_public_token);
  reward public.korvel_loyalty_rewards;
  claim public.korvel_reward_claims;
begin
  perform korvel.hold_claims(pass.customer_id);
  select * into claim from public.korvel_reward_claims open
  where business_id = pass.business_id and customer_id = pass.customer_id and reward_id = p_reward_id and korvel.is_open(open)
  order by created_at limit 1;
  if claim.id is null then
    select * into reward from public.korvel_loyalty_rewards
    where id = p_reward_id and business_id = pass.business_id and status = 'active'
      and (branch_id is null or branch_id = pass.branch_id);
    if reward.id is null then
      raise exception 'reward_not_available' using errcode = '42501';
    elsif reward.points_cost > korvel.free_points(pass.business_id, pass.customer_id) then
      raise exception 'not_enough_points';
    end if;
    insert into public.korvel_reward_claims (
      business_id, branch_id, customer_id, reward_id, reward_name, reward_type, claim_code, status, requirement, expires_at
    ) values (
      pass.business_id, pass.branch_id, pass.customer_id, reward.id, reward.reward_name, reward.reward_type,
      korvel.new_claim_code('PTS-'), 'pending', reward.points_cost, now() + interval '30 minutes'
    ) returning * into claim;
  end if;
  return to_jsonb(claim) - '{business_id,branch_id,customer_id,snapshot}'::text[]
    || jsonb_build_object(
      'points_cost', claim.requirement, 'remaining_points', korvel.free_points(pass.business_id, pass.customer_id)
    );
end
$$;
