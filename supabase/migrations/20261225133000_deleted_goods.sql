-- Goods that are deleted for good take their stock with them. Sales keep their own copy of what was sold.
create function korvel.drop_stock_of_goods() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_table_name = 'korvel_products' then
    delete from public.korvel_inventory_movements movement using gone
    where movement.business_id = gone.business_id and movement.branch_id = gone.branch_id and movement.product_id = gone.id;
    delete from public.korvel_inventory level using gone
    where level.business_id = gone.business_id and level.branch_id = gone.branch_id and level.product_id = gone.id;
  else
    delete from public.korvel_inventory_movements movement using gone
    where movement.business_id = gone.business_id and movement.branch_id = gone.branch_id
      and movement.product_id = gone.product_id and movement.variant_id = gone.id;
    delete from public.korvel_inventory level using gone
    where level.business_id = gone.business_id and level.branch_id = gone.branch_id
      and level.product_id = gone.product_id and level.variant_id = gone.id;
  end if;
  return null;
end
$$;

create trigger drop_stock after delete on public.korvel_products
  referencing old table as gone for each statement execute function korvel.drop_stock_of_goods();
create trigger drop_stock after delete on public.korvel_variants
  referencing old table as gone for each statement execute function korvel.drop_stock_of_goods();
