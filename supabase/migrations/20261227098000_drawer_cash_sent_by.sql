-- What came into a drawer, its cashier hands over or pays for. Whoever calls the cloud by hand could enter utang that was paid into
-- a colleague's, in that colleague's name: beside it stands through whose login it came.
alter table public.korvel_drawer_collections add column sent_by jsonb;
alter table public.korvel_drawer_deductions add column sent_by jsonb;

create function korvel.sign_drawer_cash() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.sent_by := korvel.sender_in(new.business_id, new.branch_id);
  return new;
end
$$;
create trigger sign_drawer_cash before insert on public.korvel_drawer_collections
  for each row when (auth.uid() is not null) execute function korvel.sign_drawer_cash();
create trigger sign_drawer_cash before insert on public.korvel_drawer_deductions
  for each row when (auth.uid() is not null) execute function korvel.sign_drawer_cash();
