-- Open bills, kitchen tickets, orders for another day and what else was to be ordered were kinds of their own: devices turn those that
-- they have into orders, and send them anew.
do $$
declare
  earlier constant text[] := array[
    'korvel_operational_orders', 'korvel_preparation_tickets', 'korvel_consumption_events', 'korvel_preparation_journals',
    'korvel_advance_orders', 'korvel_hardware_quotations', 'korvel_laundry_orders', 'korvel_clinic_service_orders'
  ];
  name text;
begin
  foreach name in array earlier loop
    execute format('drop table public.%I', name);
  end loop;
  delete from korvel.changes where table_name = any(earlier);
  delete from korvel.synced_tables where table_name = any(earlier);
  delete from korvel.kinds where table_name = any(earlier);
end
$$;
drop function korvel.require_whole_order, korvel.require_whole_bill;
