-- What services earn those who do them. Tills know the rates and write down what was earned; handing it out is for who does payroll.
select korvel.record_table('korvel_salon_commission_rates', 'salon', '{
  "read": ["pos.use", "payroll.view", "payroll.manage"],
  "add": ["payroll.edit", "payroll.manage"], "change": ["payroll.edit", "payroll.manage"], "remove": []
}', 'payroll');
select korvel.record_table('korvel_salon_commissions', 'salon', '{
  "read": ["pos.use", "payroll.view", "payroll.manage"],
  "add": ["pos.use", "payroll.edit", "payroll.manage"], "change": ["payroll.edit", "payroll.manage"], "remove": []
}', 'payroll');
select korvel.record_table('korvel_salon_commission_returns', 'salon', '{
  "read": ["pos.use", "payroll.view", "payroll.manage"],
  "add": ["pos.use", "payroll.edit", "payroll.manage"], "change": [], "remove": []
}', 'payroll');
select korvel.record_table('korvel_salon_commission_releases', 'wages', '{
  "read": ["payroll.view", "payroll.manage"],
  "add": ["payroll.approve", "payroll.manage"], "change": [], "remove": []
}', 'payroll');

-- Whoever helps out in a second branch has one pay, which all their commissions are in.
update korvel.synced_tables set branch_column = null
where table_name in ('korvel_salon_commissions', 'korvel_salon_commission_returns', 'korvel_salon_commission_releases');

do $$
declare
  name text;
begin
  foreach name in array
    '{korvel_salon_commission_rates,korvel_salon_commissions,korvel_salon_commission_returns,korvel_salon_commission_releases}'::text[]
  loop
    execute format('alter table public.%I alter column branch_id set not null', name);
  end loop;
end
$$;

-- A till adds what its own cashier has earned by a service. Nobody but an owner changes that afterwards, or pays themselves.
do $$
declare
  others constant text := 'business_id in (select korvel.owned_businesses())
    or not korvel.is_own_employee(business_id, korvel.uuid_or_null(record ->> ''employeeId''))';
begin
  execute format(
    'create policy "nobody''s own is changed" on public.korvel_salon_commissions as restrictive for update to authenticated
       using (%1$s) with check (%1$s);
     create policy "nobody''s own is added" on public.korvel_salon_commission_releases as restrictive for insert to authenticated
       with check (%1$s);
     create policy "nobody''s own is added" on public.korvel_salon_commission_rates as restrictive for insert to authenticated
       with check (%1$s);
     create policy "nobody''s own is changed" on public.korvel_salon_commission_rates as restrictive for update to authenticated
       using (%1$s) with check (%1$s)', others
  );
end
$$;

create function korvel.guard_commission() returns trigger language plpgsql set search_path = '' as $$
declare
  field constant text := tg_argv[0];
  most constant numeric := tg_argv[1];
begin
  if jsonb_typeof(new.record -> field) is distinct from 'number' or (new.record ->> field)::numeric not between 0 and most then
    raise exception 'This is no amount that somebody earns.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger guard_commission before insert or update on public.korvel_salon_commissions
  for each row when (auth.uid() is not null) execute function korvel.guard_commission('calculatedAmount', '1e9');
create trigger guard_commission before insert or update on public.korvel_salon_commission_rates
  for each row when (auth.uid() is not null) execute function korvel.guard_commission('value', '1e9');
create trigger guard_commission before insert on public.korvel_salon_commission_returns
  for each row when (auth.uid() is not null) execute function korvel.guard_commission('share', '1');
create trigger guard_commission before insert on public.korvel_salon_commission_releases
  for each row when (auth.uid() is not null) execute function korvel.guard_commission('totalReleased', '1e9');

create function korvel.additions_of_commission_release(given public.korvel_salon_commission_releases)
returns setof korvel.addition language sql stable set search_path = '' as $$
  select korvel.business_day((given.record ->> 'releasedAt')::timestamptz), 'wages', 1, (given.record ->> 'totalReleased')::numeric, 0, 0
$$;
select korvel.keep_figures('korvel_salon_commission_releases', 'additions_of_commission_release');
