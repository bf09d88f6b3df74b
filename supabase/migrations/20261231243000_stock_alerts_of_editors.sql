-- From which stock on goods count as low is set with their price: who may change them, but not the stock itself, sent that for ever.
alter policy add on public.korvel_stock_alerts with check (
  coalesce(branch_id, business_id) in (select korvel.may('inventory.adjust', 'products.create', 'products.edit'))
);
alter policy change on public.korvel_stock_alerts using (
  coalesce(branch_id, business_id) in (select korvel.may('inventory.adjust', 'products.create', 'products.edit'))
);
update korvel.kinds set rights = rights || '{
  "add": ["inventory.adjust", "products.create", "products.edit"],
  "change": ["inventory.adjust", "products.create", "products.edit"]
}' where table_name = 'korvel_stock_alerts';
