-- Goods that are not offered for a while, beside those that were taken off the shelf ("inactive" here).
alter table public.korvel_products drop constraint korvel_products_status_check,
  add constraint korvel_products_status_check check (status in ('active', 'paused', 'inactive'));
