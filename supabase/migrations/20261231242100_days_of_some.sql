-- Who looks through the supplies of an earlier day asks for those that are shown: a branch may have 20,000.
drop function public.korvel_stock_days(uuid, uuid, timestamptz, timestamptz);
create function public.korvel_stock_days(
  p_business_id uuid, p_branch_id uuid, p_from timestamptz, p_until timestamptz, p_items uuid[] default null
)
returns jsonb language sql stable security definer set search_path = '' as $$
  with moved as (
    select coalesce(variant_id, product_id) as item, case when created_at < p_until then korvel.business_day(created_at) end as day,
      case when created_at < p_until then type end as type, sum(quantity_delta) as quantity
    from public.korvel_inventory_movements
    where business_id = p_business_id and branch_id = p_branch_id and created_at >= p_from
      and (p_items is null or coalesce(variant_id, product_id) = any (p_items))
      and p_branch_id in (select korvel.may_read('inventory', 'inventory.manage', 'stock_count.manage', 'reports.view'))
    group by 1, 2, 3
  )
  select jsonb_build_object(
    'openings', (
      select coalesce(jsonb_agg(jsonb_build_array(item, current_stock - coalesce(since, 0))), '[]') from (
        select coalesce(variant_id, product_id) as item, current_stock from public.korvel_inventory
        where business_id = p_business_id and branch_id = p_branch_id
          and (p_items is null or coalesce(variant_id, product_id) = any (p_items))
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
