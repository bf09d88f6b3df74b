-- A page that asks for an order by its key alone is answered as fast among 10,000 others.
create index on korvel.shop_orders (idempotency_key);
