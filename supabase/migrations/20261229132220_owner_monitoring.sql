-- What an owner's phone asks of branches whose goods, drawers and hand-overs it doesn't hold.

-- Every product and variant that a branch counts, with how its stock stands: as the tills say it.
create function korvel.stock_of_branch(p_business_id uuid, p_branch_id uuid)
returns table (
  id uuid, product_id uuid, variant_id uuid, name text, category_name text, sku text, barcode text, quantity numeric, unit text,
  threshold numeric, status text, last_movement_at timestamptz, updated_at timestamptz
) language sql stable set search_path = '' as $$
  with items as (
    select product.id, product.id as product_id, null::uuid as variant_id, product.name, product.sku, product.barcode, product
    from public.korvel_products product
    where product.business_id = p_business_id and product.branch_id = p_branch_id and product.status = 'active'
    union all
    select variant.id, product.id, variant.id, product.name || ' ' || variant.name,
      coalesce(variant.sku, product.sku), coalesce(variant.barcode, product.barcode), product
    from public.korvel_variants variant
    join public.korvel_products product on product.business_id = variant.business_id and product.id = variant.product_id
    where variant.business_id = p_business_id and variant.branch_id = p_branch_id
      and variant.status = 'active' and product.status = 'active'
  ), levels as (
    select items.*, coalesce(level.current_stock, 0) as quantity, level.last_movement_at, level.updated_at as moved_at,
      case alert.mode
        when 'percentage' then greatest(
          round(coalesce(level.peak_stock, 0) * alert.value / 100, 2),
          case when alert.value > 0 and level.peak_stock > 1 then 1 else 0 end
        )
        else coalesce(alert.value, 10)
      end as threshold,
      (
        select min(left(lot ->> 'expiryDate', 10)) from jsonb_each(coalesce(level.lots, '{}')) lots (key, lot)
        where (lot ->> 'quantity')::numeric > 0 and lot ->> 'expiryDate' ~ '^\d{4}-\d{2}-\d{2}'
      ) as first_expiry
    from items
    left join public.korvel_inventory level on level.business_id = p_business_id and level.branch_id = p_branch_id
      and level.product_id = items.product_id and level.variant_id is not distinct from items.variant_id
    left join public.korvel_stock_alerts alert on alert.business_id = p_business_id and alert.id = items.id
    where (items.product).item_kind <> 'service' and (items.product).inventory_policy = 'direct'
  )
  select levels.id, levels.product_id, levels.variant_id, levels.name, coalesce(category.name, 'Uncategorized'), levels.sku,
    levels.barcode, levels.quantity, (levels.product).unit, levels.threshold,
    case
      when levels.quantity <= 0 then 'out_of_stock'
      when first_expiry < korvel.business_day(now())::text then 'expired'
      when first_expiry <= (korvel.business_day(now()) + 10)::text then 'expiring'
      when levels.quantity <= levels.threshold then 'low_stock'
      else 'normal'
    end,
    levels.last_movement_at, greatest(levels.moved_at, (levels.product).updated_at)
  from levels
  left join public.korvel_categories category on category.business_id = p_business_id and category.id = (levels.product).category_id
$$;

create function public.korvel_monitor_inventory_page(
  p_business_id uuid, p_branch_id uuid, p_query text default '', p_status text default 'all', p_limit integer default 50,
  p_offset integer default 0
) returns jsonb language sql stable security definer set search_path = '' as $$
  with goods as materialized (
    select *, case status when 'normal' then 'in_stock' when 'expiring' then 'in_stock' else status end as counted_as
    from korvel.stock_of_branch(p_business_id, p_branch_id)
    where p_branch_id in (select korvel.may_read('inventory', 'reports.view', 'inventory.manage'))
  ), found as (
    select * from goods
    where (p_status = 'all' or counted_as = p_status)
      and strpos(lower(concat_ws(' ', name, sku, barcode, category_name)), lower(trim(p_query))) > 0
  ), shown as (
    select * from found order by lower(name), id offset greatest(0, p_offset) limit least(100, greatest(1, p_limit))
  )
  select jsonb_build_object(
    'kpis', (
      select jsonb_build_object(
        'inStock', count(*) filter (where counted_as = 'in_stock'), 'lowStock', count(*) filter (where counted_as = 'low_stock'),
        'outOfStock', count(*) filter (where counted_as = 'out_of_stock'), 'expired', count(*) filter (where counted_as = 'expired'),
        'total', count(*)
      ) from goods
    ),
    'records', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'productId', product_id, 'variantId', variant_id, 'name', name, 'categoryName', category_name, 'sku', sku,
        'barcode', barcode, 'quantity', quantity, 'unit', unit, 'lowStockThreshold', threshold, 'status', status,
        'lastMovementAt', last_movement_at, 'updatedAt', updated_at
      ) order by lower(name), id), '[]') from shown
    ),
    'filteredCount', (select count(*) from found),
    'nextOffset', (
      select greatest(0, p_offset) + (select count(*) from shown) from found
      having count(*) > greatest(0, p_offset) + (select count(*) from shown)
    ),
    'serverUpdatedAt', now()
  )
$$;

-- Between branches, seen from one of them.
create function public.korvel_monitor_inventory_transfers(p_business_id uuid, p_branch_id uuid, p_limit integer default 20)
returns jsonb language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'id', id, 'direction', case when source_branch_id = p_branch_id then 'out' else 'in' end,
    'sourceBranchId', source_branch_id, 'sourceBranchName', source_branch_name,
    'targetBranchId', target_branch_id, 'targetBranchName', target_branch_name,
    'itemCount', jsonb_array_length(items),
    'totalQuantity', (select coalesce(sum((item ->> 'quantity')::numeric), 0) from jsonb_array_elements(items) item),
    'status', case
      when cancelled_at is not null then 'cancelled' when received_at is not null then 'completed'
      when dispatched_at is not null then 'on_its_way' else 'requested' end,
    'notes', notes, 'createdAt', created_at
  ) order by created_at desc, id), '[]')
  from (
    select * from public.korvel_inventory_transfers
    where business_id = p_business_id and p_branch_id in (source_branch_id, target_branch_id)
      and p_branch_id in (select korvel.may_read('transfers', 'reports.view', 'inventory.manage'))
    order by created_at desc, id limit least(50, greatest(1, p_limit))
  ) newest
$$;

-- Each branch in a few numbers: the cash in its open drawers, its stock, and what waits for the owner.
create function public.korvel_monitor_branches(p_business_id uuid, p_branches uuid[])
returns jsonb language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('asOf', now(), 'branches', coalesce(jsonb_object_agg(branch, jsonb_build_object(
    'drawers', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', shift_id, 'cashierName', cashier_name, 'expectedCash', expected_cash, 'transactionCount', transaction_count,
        'openedAt', opened_at, 'updatedAt', updated_at
      ) order by opened_at), '[]')
      from public.korvel_cashbox_snapshots
      where business_id = p_business_id and branch_id = branch and shift_status = 'open'
    ),
    'stock', (
      select jsonb_build_object(
        'low', count(*) filter (where status = 'low_stock'), 'out', count(*) filter (where status = 'out_of_stock')
      ) from korvel.stock_of_branch(p_business_id, branch)
    ),
    'waitingRemittances', (
      select count(*) from public.korvel_remittances
      where business_id = p_business_id and branch_id = branch and status in ('pending_owner_approval', 'needs_review')
    )
  )), '{}'))
  from unnest(p_branches) branch
  where branch in (select korvel.may_read('sales', 'reports.view'))
    and branch in (select id from public.korvel_branches where business_id = p_business_id)
$$;

grant execute on function public.korvel_monitor_inventory_page, public.korvel_monitor_inventory_transfers,
  public.korvel_monitor_branches to authenticated;
