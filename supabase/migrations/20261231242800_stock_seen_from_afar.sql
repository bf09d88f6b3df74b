-- An owner's phone asks how the stock stands after each sale. Of 20,000 goods, each was read whole, with its picture, and their
-- batches were looked through where there are none.
create or replace function korvel.stock_of_branch(p_business_id uuid, p_branch_id uuid)
returns table (
  id uuid, product_id uuid, variant_id uuid, name text, category_name text, sku text, barcode text, quantity numeric, unit text,
  threshold numeric, status text, last_movement_at timestamptz, updated_at timestamptz
) language sql stable set search_path = '' as $$
  with day as materialized (
    select korvel.business_day(now())::text as today, (korvel.business_day(now()) + 10)::text as soon
  ), items as (
    select product.id, product.id as product_id, null::uuid as variant_id, product.name, product.sku, product.barcode,
      product.unit, product.category_id, product.updated_at
    from public.korvel_products product
    where product.business_id = p_business_id and product.branch_id = p_branch_id and product.status = 'active'
      and product.item_kind <> 'service' and product.inventory_policy = 'direct'
    union all
    select variant.id, product.id, variant.id, product.name || ' ' || variant.name,
      coalesce(variant.sku, product.sku), coalesce(variant.barcode, product.barcode),
      product.unit, product.category_id, product.updated_at
    from public.korvel_variants variant
    join public.korvel_products product on product.business_id = variant.business_id and product.id = variant.product_id
    where variant.business_id = p_business_id and variant.branch_id = p_branch_id
      and variant.status = 'active' and product.status = 'active'
      and product.item_kind <> 'service' and product.inventory_policy = 'direct'
  ), levels as materialized (
    select items.*, coalesce(level.current_stock, 0) as quantity, level.last_movement_at, level.updated_at as moved_at,
      case alert.mode
        when 'percentage' then greatest(
          round(coalesce(level.peak_stock, 0) * alert.value / 100, 2),
          case when alert.value > 0 and level.peak_stock > 1 then 1 else 0 end
        )
        else coalesce(alert.value, 10)
      end as threshold,
      case when level.current_stock > 0 and level.lots <> '{}' then (
        select min(left(lot ->> 'expiryDate', 10)) from jsonb_each(level.lots) lots (key, lot)
        where (lot ->> 'quantity')::numeric > 0 and lot ->> 'expiryDate' ~ '^\d{4}-\d{2}-\d{2}'
      ) end as first_expiry
    from items
    left join public.korvel_inventory level on level.business_id = p_business_id and level.branch_id = p_branch_id
      and level.product_id = items.product_id and level.variant_id is not distinct from items.variant_id
    left join public.korvel_stock_alerts alert on alert.business_id = p_business_id and alert.id = items.id
  )
  select levels.id, levels.product_id, levels.variant_id, levels.name, coalesce(category.name, 'Uncategorized'), levels.sku,
    levels.barcode, levels.quantity, levels.unit, levels.threshold,
    case
      when levels.quantity <= 0 then 'out_of_stock'
      when first_expiry < today then 'expired'
      when first_expiry <= soon then 'expiring'
      when levels.quantity <= levels.threshold then 'low_stock'
      else 'normal'
    end,
    levels.last_movement_at, greatest(levels.moved_at, levels.updated_at)
  from day, levels
  left join public.korvel_categories category on category.business_id = p_business_id and category.id = levels.category_id
$$;
