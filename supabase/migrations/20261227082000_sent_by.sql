-- Tills are shared, and what was entered without a network may go up under the next login: who handed over cash or changed the
-- stock is what the device says. Beside it stands through whose login it came, which the cloud knows by itself.
create function korvel.sender_in(p_business_id uuid, p_branch_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(
    (
      select jsonb_build_object(
        'id', coalesce(employee.user_account_id, employee.id::text, till.id::text),
        'name', coalesce(employee.full_name, till.device_name)
      )
      from public.korvel_tills till
      left join public.korvel_employees employee on employee.id = till.employee_id and employee.business_id = till.business_id
      where till.auth_user_id = auth.uid()
    ),
    (
      select jsonb_build_object('id', auth.uid(), 'name', coalesce(nullif(btrim(full_name), ''), email))
      from public.korvel_users where auth_user_id = auth.uid() and business_id = p_business_id
      order by branch_id = p_branch_id desc limit 1
    ),
    jsonb_build_object('id', auth.uid())
  )
$$;

create function korvel.sign_record() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  sender constant jsonb := jsonb_build_object('sentBy', korvel.sender_in(new.business_id, new.branch_id));
begin
  if tg_table_name = 'korvel_remittances' then
    new.record := new.record || sender;
  else
    new.record_payload := new.record_payload || sender;
  end if;
  return new;
end
$$;
-- Behind `guard_remittance`: triggers run in the order of their names.
create trigger sign_record before insert on public.korvel_remittances
  for each row when (auth.uid() is not null) execute function korvel.sign_record();
create trigger sign_record_of_draft before update on public.korvel_remittances
  for each row when (auth.uid() is not null and old.status = 'draft') execute function korvel.sign_record();
-- What a sale moves, its receipt explains.
create trigger sign_record before insert on public.korvel_inventory_movements
  for each row when (auth.uid() is not null and new.type not in ('sale', 'ingredient_consumption'))
  execute function korvel.sign_record();
