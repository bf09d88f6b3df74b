-- A till without a network sells or uses goods that somebody deletes meanwhile. What it told of them found no stock, and began one
-- below zero, of something that nobody can open any more.
create function korvel.forget_gone_stock() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  delete from public.korvel_inventory level
  using (select distinct business_id, branch_id, product_id, variant_id from added) moved
  where level.business_id = moved.business_id and level.branch_id = moved.branch_id and level.product_id = moved.product_id
    and level.variant_id is not distinct from moved.variant_id
    -- Goods that are still on their way were never deleted.
    and exists (
      select from korvel.changes told
      where told.business_id = moved.business_id and told.dataset = 'catalog'
        and told.table_name in ('korvel_products', 'korvel_variants') and told.entity_id in (moved.product_id, moved.variant_id)
        and told.branch_id = moved.branch_id::text and told.operation = 'DELETE'
    );
  return null;
end
$$;
-- Named to run behind `settle_counts`.
create trigger then_forget_gone_stock after insert on public.korvel_inventory_movements
  referencing new table as added for each statement execute function korvel.forget_gone_stock();
