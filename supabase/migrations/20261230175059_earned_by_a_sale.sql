-- The id of something that there is once, as devices name it.
create function korvel.named_uuid(variadic p_names text[]) returns uuid language sql immutable set search_path = '' as $$
  select encode(set_byte(set_byte(hash, 6, get_byte(hash, 6) & 15 | 128), 8, get_byte(hash, 8) & 63 | 128), 'hex')::uuid
  from (select substring(sha256(convert_to(array_to_string(p_names, chr(10)), 'utf8')) for 16) as hash) named
$$;

-- Who only sells writes down what a service of a sale has earned, once for each who did it. What is entered by hand, for no sale, is
-- for who looks after wages. A sale that has yet to arrive is waited for.
create function korvel.guard_earned() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if new.branch_id not in (select korvel.may('payroll.edit', 'payroll.manage')) and not exists (
    select from public.korvel_transactions sale, jsonb_array_elements(sale.items) line
    where sale.business_id = new.business_id and sale.branch_id = new.branch_id
      and sale.local_id = new.record ->> 'transactionId'
      and line -> 'technicianAssignments' @> jsonb_build_array(jsonb_build_object('employeeId', new.record -> 'employeeId'))
      and new.id = korvel.named_uuid('commission', sale.local_id, line ->> 'id', new.record ->> 'employeeId')
  ) then
    raise exception 'The sale that earned this commission has yet to arrive.';
  end if;
  return new;
end
$$;
create trigger guard_earned before insert on public.korvel_salon_commissions
  for each row when (auth.uid() is not null) execute function korvel.guard_earned();

-- Nobody's commission gets smaller but by a sale that was taken back, and by each refund once.
create function korvel.guard_returned() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if new.branch_id not in (select korvel.may('payroll.edit', 'payroll.manage')) and not exists (
    select from public.korvel_salon_commissions earned
    join public.korvel_transactions sale on sale.business_id = earned.business_id
      and sale.branch_id = earned.branch_id and sale.local_id = earned.record ->> 'transactionId'
    left join public.korvel_sale_refunds refund on refund.business_id = sale.business_id
      and refund.transaction_local_id = sale.local_id
    where earned.business_id = new.business_id and earned.id = korvel.uuid_or_null(new.record ->> 'commissionId')
      and earned.record -> 'employeeId' = new.record -> 'employeeId'
      and new.id in (
        case when sale.status = 'voided' then korvel.named_uuid('returned commission', sale.local_id, earned.id::text) end,
        korvel.named_uuid('returned commission', refund.local_id, earned.id::text)
      )
  ) then
    raise exception 'What was taken back has yet to arrive.';
  end if;
  return new;
end
$$;
create trigger guard_returned before insert on public.korvel_salon_commission_returns
  for each row when (auth.uid() is not null) execute function korvel.guard_returned();
