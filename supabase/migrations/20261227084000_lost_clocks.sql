-- A tablet whose battery was empty may take today for a day of 2010: what it sold was on no list that anybody opens. Nobody can
-- have sold before there was this app, so that the day is that on which the cloud hears of it.
create function korvel.date_after_lost_clock() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.created_at := now();
  if tg_table_name = 'korvel_transactions' then
    new.completed_at := now();
  elsif tg_table_name = 'korvel_remittances' then
    new.business_date := (now() at time zone 'Asia/Manila')::date;
  else
    new.record_payload := new.record_payload || jsonb_build_object('createdAt', now());
  end if;
  return new;
end
$$;
create trigger date_after_lost_clock before insert on public.korvel_transactions
  for each row when (new.created_at < '2026-01-01') execute function korvel.date_after_lost_clock();
create trigger date_after_lost_clock before insert on public.korvel_sale_refunds
  for each row when (new.created_at < '2026-01-01') execute function korvel.date_after_lost_clock();
create trigger date_after_lost_clock before insert on public.korvel_remittances
  for each row when (new.created_at < '2026-01-01') execute function korvel.date_after_lost_clock();
