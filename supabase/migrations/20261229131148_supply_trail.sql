-- What a kitchen buys at the market while the shop is open. The goods themselves are a movement of the stock, at what they cost.
select korvel.record_table('korvel_replenishments', 'food_service', '{
  "read": ["pos.use", "products.manage", "inventory.manage", "dashboard.view", "reports.view"],
  "add": ["inventory.adjust"], "change": [], "remove": []
}', 'sales');
alter table public.korvel_replenishments alter column branch_id set not null;

create index korvel_inventory_movements_time on public.korvel_inventory_movements (business_id, branch_id, created_at);

-- How much there was of each item when a period began, and what moved on each of its days: devices hold their own movements, and
-- those of others only where somebody has asked for them.
create function public.korvel_stock_days(p_business_id uuid, p_branch_id uuid, p_from timestamptz, p_until timestamptz)
returns jsonb language sql stable security definer set search_path = '' as $$
  with moved as (
    select coalesce(variant_id, product_id) as item, case when created_at < p_until then korvel.business_day(created_at) end as day,
      case when created_at < p_until then type end as type, sum(quantity_delta) as quantity
    from public.korvel_inventory_movements
    where business_id = p_business_id and branch_id = p_branch_id and created_at >= p_from
      and p_branch_id in (select korvel.may_read('inventory', 'inventory.manage', 'stock_count.manage', 'reports.view'))
    group by 1, 2, 3
  )
  select jsonb_build_object(
    'openings', (
      select coalesce(jsonb_agg(jsonb_build_array(item, current_stock - coalesce(since, 0))), '[]') from (
        select coalesce(variant_id, product_id) as item, current_stock from public.korvel_inventory
        where business_id = p_business_id and branch_id = p_branch_id
          and p_branch_id in (select korvel.may_read('inventory', 'inventory.manage', 'stock_count.manage', 'reports.view'))
      ) level left join (select item, sum(quantity) as since from moved group by item) later using (item)
    ),
    'days', (
      select coalesce(jsonb_agg(jsonb_build_array(item, day, type, quantity) order by day, item, type), '[]')
      from moved where day is not null
    )
  )
$$;
grant execute on function public.korvel_stock_days to authenticated;
