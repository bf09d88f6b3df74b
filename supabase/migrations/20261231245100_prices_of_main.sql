-- A branch sells at the prices of the main one, unless it was left its own. Only owners have both catalogues on their devices: what a
-- manager changes at the main branch reaches the others here, and what is changed at one of those is put back.

create index on public.korvel_products (branch_id, lower(btrim(name)));

-- What a branch sells as the same goods, as devices find them: by the barcode, else the SKU, else the name. A size is known by its
-- name below the same product.
create function korvel.same_goods(p_branch_id uuid, p_goods jsonb) returns uuid
language plpgsql stable security definer set search_path = '' as $$
declare
  business constant uuid := p_goods ->> 'business_id';
  called constant text := lower(btrim(p_goods ->> 'name'));
  product constant uuid := p_goods ->> 'product_id';
  codes constant text[] := array[korvel.product_code(p_goods ->> 'barcode'), korvel.product_code(p_goods ->> 'sku')];
  found uuid;
begin
  for place in 1..2 loop
    select record_id into found from korvel.branch_codes
    where branch_id = p_branch_id and kind = (array['Barcode', 'SKU'])[place] and code = codes[place];
    if found is not null and (
      exists (select from public.korvel_products where business_id = business and id = found and status = 'active')
      or exists (select from public.korvel_variants where business_id = business and id = found and status = 'active')
    ) then
      return found;
    end if;
  end loop;
  if product is null then
    return (
      select id from public.korvel_products
      where branch_id = p_branch_id and lower(btrim(name)) = called and status = 'active' limit 1
    );
  end if;
  return (
    select size.id from public.korvel_products known
    join public.korvel_variants size on size.business_id = business and size.branch_id = p_branch_id
      and size.product_id = korvel.same_goods(p_branch_id, to_jsonb(known) - 'thumbnail_uri')
    where known.business_id = business and known.id = product and size.status = 'active' and lower(btrim(size.name)) = called
    limit 1
  );
end
$$;

-- The prices of a file or a long list follow as one: each by itself took seconds for a few hundred.
create function korvel.follow_main_prices() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  prices constant text[] := '{selling_price,dealer_price,wholesale_price,wholesale_min_quantity,wholesale_tiers}';
  wanted jsonb;
  name text;
begin
  -- What follows is followed by nothing.
  if pg_trigger_depth() > 1 then
    return null;
  end if;
  with changed as (
    -- A picture would make each slow.
    select latest.business_id, latest.branch_id, latest.id, to_jsonb(latest) - 'thumbnail_uri' as goods
    from latest join former on former.business_id = latest.business_id and former.id = latest.id
    where (latest.selling_price, latest.dealer_price, latest.wholesale_price, latest.wholesale_min_quantity, latest.wholesale_tiers)
      is distinct from
      (former.selling_price, former.dealer_price, former.wholesale_price, former.wholesale_min_quantity, former.wholesale_tiers)
  ), followed as (
    select main.business_id, main.id as main, follower.id as follower
    from public.korvel_branches main
    join public.korvel_businesses business on business.id = main.business_id
    join public.korvel_branches follower on follower.business_id = main.business_id and follower.id <> main.id
      and follower.status = 'active'
      and business.settings -> 'receiptProfile' -> 'branchPricingModes' ->> follower.id::text is distinct from 'own_branch'
    where main.is_primary and main.status = 'active' and main.business_id in (select business_id from changed)
  )
  select jsonb_agg(source || jsonb_build_object('id', target)) into wanted from (
    select changed.goods as source, korvel.same_goods(follower, changed.goods) as target
    from changed join followed on followed.main = changed.branch_id
    union all
    select coalesce(to_jsonb(product), to_jsonb(size)) - 'thumbnail_uri', changed.id
    from changed join followed on followed.follower = changed.branch_id
    cross join lateral korvel.same_goods(followed.main, changed.goods) known
    left join public.korvel_products product on product.business_id = changed.business_id and product.id = known
    left join public.korvel_variants size on size.business_id = changed.business_id and size.id = known
  ) pairs where target is not null and source is not null;
  if wanted is null then
    return null;
  end if;
  foreach name in array '{korvel_products,korvel_variants}'::text[] loop
    execute format(
      'update public.%1$I goods set (%2$s, updated_at) = (%3$s, now())
       from jsonb_populate_recordset(null::public.%1$I, $1) price
       where goods.business_id = price.business_id and goods.id = price.id and (%4$s) is distinct from (%3$s)',
      name, array_to_string(prices, ', '), 'price.' || array_to_string(prices, ', price.'),
      'goods.' || array_to_string(prices, ', goods.')
    ) using wanted;
  end loop;
  return null;
end
$$;

create trigger then_follow_main_prices after update on public.korvel_products
  referencing old table as former new table as latest for each statement execute function korvel.follow_main_prices();
create trigger then_follow_main_prices after update on public.korvel_variants
  referencing old table as former new table as latest for each statement execute function korvel.follow_main_prices();
