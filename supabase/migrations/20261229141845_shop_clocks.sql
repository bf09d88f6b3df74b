-- The time of a change is never one that has yet to come, in these tables neither.
create trigger no_later_updated_at before insert or update on public.korvel_online_order_lines
  for each row when (new.updated_at > clock_timestamp()) execute function korvel.end_with_today('updated_at');
create trigger no_later_updated_at before insert or update on public.korvel_distribution_order_lines
  for each row when (new.updated_at > clock_timestamp()) execute function korvel.end_with_today('updated_at');
create trigger no_later_updated_at before insert or update on public.korvel_courier_bookings
  for each row when (new.updated_at > clock_timestamp()) execute function korvel.end_with_today('updated_at');
