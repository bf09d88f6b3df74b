-- The small picture of a product is its own address ("data:…", or the name of a built-in icon), so that the device that
-- shows it needs neither the one that took it nor a network. The large one stays where it was taken.
alter table public.korvel_products
  add column thumbnail_uri text check (length(thumbnail_uri) <= 100000),
  add column photo_status text;
