-- What was paid of an order has its receipt, as it had when orders for another day were a kind of their own.
create trigger b_paid_receipts before insert or update on public.korvel_orders
  for each row when (auth.uid() is not null) execute function korvel.require_paid_receipts();
