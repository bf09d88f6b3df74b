-- Suppliers' bills are paid in parts, by several people: what each has paid stands in a list, and from that follows when it is paid.

create function korvel.settle_bill() returns trigger language plpgsql set search_path = '' as $$
declare
  entries constant jsonb := new.metadata -> 'entries';
  paid constant numeric := (
    select coalesce(sum((entry ->> 'amount')::numeric), 0) from jsonb_array_elements(entries) entry where entry ->> 'kind' = 'payment'
  );
begin
  if jsonb_path_exists(entries, '$[*] ? (@.kind == "cancelled")') then
    new.status := 'cancelled';
    new.paid_at := null;
  elsif paid >= new.amount then
    new.status := 'paid';
    new.paid_at := coalesce(new.paid_at, now());
  else
    new.paid_at := null;
  end if;
  return new;
end
$$;
-- After `keep_first_payment`, which holds for bills that are paid at once.
create trigger settle_bill before insert or update on public.korvel_bills
  for each row when (jsonb_typeof(new.metadata -> 'entries') = 'array') execute function korvel.settle_bill();

-- What a supplier sees of their bill, by its link: not how or by whom it was paid.
create function public.plenbo_public_bill_lookup(p_token text) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'business', jsonb_build_object('name', business.business_name, 'branch', branch.branch_name),
    'billNumber', bill.metadata -> 'billNumber', 'supplierName', bill.name, 'description', bill.notes,
    'billDate', bill.metadata -> 'billDate', 'dueDate', bill.due_date,
    'originalAmount', bill.amount, 'remainingBalance', greatest(0, bill.amount - paid.total), 'payments', paid.payments,
    'status', case
      when bill.status in ('paid', 'cancelled') then bill.status
      when paid.total > 0 then 'partially_paid'
      when bill.due_date < (now() at time zone 'Asia/Manila')::date then 'overdue'
      else 'unpaid'
    end
  )
  from korvel.open_link(p_token, 'bill') link
  join public.korvel_bills bill on bill.business_id = link.business_id and bill.id = korvel.uuid_or_null(link.record ->> 'recordId')
    and bill.branch_id = link.branch_id
  join public.korvel_branches branch on branch.business_id = bill.business_id and branch.id = bill.branch_id
  join public.korvel_businesses business on business.id = bill.business_id
  cross join lateral (
    select coalesce(sum((entry ->> 'amount')::numeric), 0) as total, coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
      'id', entry -> 'id', 'effectiveAt', entry -> 'day', 'reference', nullif(entry ->> 'reference', ''), 'amount', entry -> 'amount'
    )) order by entry ->> 'day', entry ->> 'id'), '[]') as payments
    from jsonb_array_elements(case jsonb_typeof(bill.metadata -> 'entries') when 'array' then bill.metadata -> 'entries' else '[]' end)
      entry
    where entry ->> 'kind' = 'payment'
  ) paid
$$;
grant execute on function public.plenbo_public_bill_lookup to anon, authenticated;
