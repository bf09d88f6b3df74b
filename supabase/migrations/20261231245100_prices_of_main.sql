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
  found uuid;
begin
  select code.record_id into found
  from (values (1, 'Barcode', p_goods ->> 'barcode'), (2, 'SKU', p_goods ->> 'sku')) given(place, kind, code)
  join korvel.branch_codes code on code.branch_id = p_branch_id and code.kind = given.kind
    and code.code = korvel.product_code(given.code)
  where exists (
    select from public.korvel_products where business_id = business and id = record_id and status = 'active'
    union all select from public.korvel_variants where business_id = business and id = record_id and status = 'active'
  )
  order by place limit 1;
  if found is null and product is not null then
    select size.id into found from public.korvel_products known
    join public.korvel_variants size on size.business_id = business and size.branch_id = p_branch_id
      and size.product_id = korvel.same_goods(p_branch_id, to_jsonb(known))
    where known.business_id = business and known.id = product and size.status = 'active' and lower(btrim(size.name)) = called
    limit 1;
  elsif found is null then
    select id into found from public.korvel_products
    where branch_id = p_branch_id and lower(btrim(name)) = called and status = 'active' limit 1;
  end if;
  return found;
end
$$;

create function korvel.follow_main_prices() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  main uuid;
  own_prices text[];
  source jsonb := to_jsonb(new);
  followers uuid[] := array[new.id];
  prices constant text[] := '{selling_price,dealer_price,wholesale_price,wholesale_min_quantity,wholesale_tiers}';
  name text;
begin
  select branch.id, array(
    select key from jsonb_each_text(coalesce(business.settings -> 'receiptProfile' -> 'branchPricingModes', '{}'))
    where value = 'own_branch'
  ) into main, own_prices
  from public.korvel_branches branch join public.korvel_businesses business on business.id = branch.business_id
  where branch.business_id = new.business_id and branch.is_primary and branch.status = 'active';
  if main = new.branch_id then
    followers := array(
      select korvel.same_goods(id, source) from public.korvel_branches
      where business_id = new.business_id and id <> main and status = 'active' and id::text <> all(own_prices)
    );
  elsif new.branch_id::text = any(own_prices) then
    return null;
  else
    source := (
      select to_jsonb(product) from public.korvel_products product
      where business_id = new.business_id and id = korvel.same_goods(main, to_jsonb(new))
      union all select to_jsonb(size) from public.korvel_variants size
      where business_id = new.business_id and id = korvel.same_goods(main, to_jsonb(new))
    );
  end if;
  if source is null or followers = '{}' then
    return null;
  end if;
  foreach name in array '{korvel_products,korvel_variants}'::text[] loop
    execute format(
      'update public.%1$I goods set (%2$s, updated_at) = (%3$s, now())
       from jsonb_populate_record(null::public.%1$I, $1) price
       where goods.business_id = $2 and goods.id = any($3) and (%4$s) is distinct from (%3$s)',
      name, array_to_string(prices, ', '), 'price.' || array_to_string(prices, ', price.'),
      'goods.' || array_to_string(prices, ', goods.')
    ) using source, new.business_id, followers;
  end loop;
  return null;
end
$$;

do $$
declare
  name text;
begin
  foreach name in array '{korvel_products,korvel_variants}'::text[] loop
    execute format(
      'create trigger then_follow_main_prices after update on public.%I for each row when (
         pg_trigger_depth() = 0 and
         (old.selling_price, old.dealer_price, old.wholesale_price, old.wholesale_min_quantity, old.wholesale_tiers)
         is distinct from
         (new.selling_price, new.dealer_price, new.wholesale_price, new.wholesale_min_quantity, new.wholesale_tiers)
       ) execute function korvel.follow_main_prices()', name
    );
  end loop;
end
$$;
