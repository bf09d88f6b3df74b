-- The logo stands on every receipt and on the customers' pages: a cashier could put another picture in its place, or none.
create or replace function korvel.owns_media(p_bucket text, p_name text) returns boolean
language sql stable set search_path = '' as $$
  select p_bucket = 'korvel-public-media' and split_part(p_name, '/', 1) in (
    select business::text from korvel.managed_businesses() business
    union all
    select business::text from korvel.catalogue_businesses() business
  )
$$;
