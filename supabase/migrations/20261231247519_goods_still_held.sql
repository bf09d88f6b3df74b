-- What customers can order is worked out from the orders whose goods are still on the shelf, and no longer from all that a shop's link
-- has ever sold: after years, its page took seconds. Few shops say of each order that it is completed.
alter table public.korvel_online_orders add holds_goods boolean not null default true;

create function korvel.holds_goods(p_order jsonb) returns boolean language sql immutable set search_path = '' as $$
  select exists (
    select from korvel.standing_lines(p_order)
    where coalesce(line ->> 'inventoryPolicy', 'direct') = 'direct' and not line ? 'charge'
      and not korvel.has_left(p_order, korvel.uuid_or_null(place))
  )
$$;

update public.korvel_online_orders wanted set holds_goods = false from public.korvel_orders known
where known.business_id = wanted.business_id and known.id = wanted.id and not korvel.holds_goods(known.record);
create index korvel_online_orders_that_hold on public.korvel_online_orders (branch_id)
  where holds_goods and status not in ('completed', 'rejected', 'cancelled', 'refunded');

create function korvel.note_goods_left() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_online_orders set holds_goods = not holds_goods, updated_at = now()
  where business_id = new.business_id and id = new.id and holds_goods <> korvel.holds_goods(new.record);
  return null;
end
$$;
create trigger note_goods_left after update on public.korvel_orders
  for each row when (new.record ->> 'kind' = 'online') execute function korvel.note_goods_left();

create or replace function korvel.promised(p_business_id uuid, p_branch_id uuid, p_product_id uuid, p_variant_id uuid)
returns numeric language sql stable set search_path = '' as $$
  select coalesce((
    select sum(requested_quantity) from public.korvel_distribution_order_lines line
    join public.korvel_distribution_orders wanted on wanted.id = line.order_id
    left join public.korvel_orders known on known.business_id = line.business_id and known.id = line.order_id
    where line.business_id = p_business_id and line.branch_id = p_branch_id and line.product_id = p_product_id
      and line.variant_id is not distinct from p_variant_id
      -- A request that nobody has answered keeps its goods for an hour.
      and case wanted.status when 'submitted' then wanted.submitted_at > now() - interval '1 hour'
        else wanted.status not in ('completed', 'rejected', 'cancelled') end
      -- A delivery may have brought other quantities: what the till takes for it counts.
      and not coalesce(korvel.is_called_off(known.record, line.id) or jsonb_array_length(known.record -> 'turns') > 0, false)
  ), 0) + korvel.put_aside(p_business_id, p_branch_id, p_product_id, p_variant_id) + coalesce(sum(line.quantity), 0)
  from public.korvel_online_orders wanted
  join public.korvel_online_order_lines line on line.order_id = wanted.id
  left join public.korvel_orders known on known.business_id = line.business_id and known.id = line.order_id
  where wanted.business_id = p_business_id and wanted.branch_id = p_branch_id and wanted.holds_goods
    and wanted.status not in ('completed', 'rejected', 'cancelled', 'refunded')
    and (wanted.status <> 'pending_store_approval' or wanted.expires_at > now())
    and line.product_id = p_product_id and line.variant_id is not distinct from p_variant_id
    and not coalesce(korvel.is_called_off(known.record, line.id) or korvel.has_left(known.record, line.id), false)
$$;
