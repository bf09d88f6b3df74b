-- A cashier could write a hand-over past the app that hid cash: with an expense of last week, the same one twice, a refund
-- that nobody was paid, or cash in below nothing. Each counts once now, and as far as there are records of it.
alter table public.korvel_remittances
  -- The expenses and refunds that it counts.
  add column paid_out text[] not null default '{}';
create index korvel_remittances_by_payment on public.korvel_remittances using gin (paid_out);

create function korvel.paid_out_in(p_id uuid, p_record jsonb) returns text[]
language sql stable set search_path = '' as $$
  select array(
    select distinct paid ->> 'id' collate "C"
    from korvel.remitted_lists(p_id, p_record) list, lateral (
      select jsonb_path_query(list, 'lax $.deductions[*]')
      union all
      select jsonb_path_query(list, 'lax $.coveredTransactions[*].refunds[*]')
    ) entries(paid)
    where paid ->> 'id' is not null
    order by 1
  )
$$;

create function korvel.note_paid_out() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  new.paid_out := case when new.status = 'draft' then '{}' else korvel.paid_out_in(new.id, new.record) end;
  return new;
end
$$;
update public.korvel_remittances set paid_out = korvel.paid_out_in(id, record)
where status <> 'draft' and korvel.paid_out_in(id, record) <> '{}';
-- Named to run behind `guard_remittance`.
create trigger note_paid_out before insert or update on public.korvel_remittances
  for each row execute function korvel.note_paid_out();

-- Whether an earlier hand-over of the branch has counted it. One that the owner refused has not.
create function korvel.is_remitted(p_id uuid, p_branch uuid, p_receipts text[], p_paid_out text[]) returns boolean
language sql stable set search_path = '' as $$
  select exists (
    select from public.korvel_remittances earlier
    where (receipts && p_receipts or paid_out && p_paid_out) and branch_id = p_branch and id <> p_id
      and status not in ('draft', 'rejected', 'needs_correction', 'voided_duplicate')
  )
$$;

-- A receipt takes cash out of the drawer when it was handed over already and has brought in less by now.
create function korvel.cash_gone_since(p_id uuid, p_branch uuid, p_sale text) returns numeric
language sql stable set search_path = '' as $$
  select coalesce((
    select sale.total - case when sale.status = 'voided' then 0 else (
      select coalesce(sum((payment ->> 'amount')::numeric), 0) from jsonb_array_elements(sale.payment_details) payment
      where payment ->> 'method' = 'cash'
    ) end
    from public.korvel_transactions sale
    where sale.branch_id = p_branch and sale.local_id = p_sale
      and sale.business_id = (select business_id from public.korvel_branches where id = p_branch)
      and korvel.is_remitted(p_id, p_branch, array[p_sale], '{}')
  ), 0)
$$;

create or replace function korvel.remitted_cash(p_id uuid, p_branch uuid, p_record jsonb) returns numeric
language sql stable set search_path = '' as $$
  with lists as materialized (
    select list from korvel.remitted_lists(p_id, p_record) list
  ), receipts as materialized (
    select receipt ->> 'transactionId' as sale, (receipt ->> 'cashAmount')::numeric as cash, (
      select coalesce(sum((refund ->> 'amount')::numeric), 0) from jsonb_path_query(receipt, 'lax $.refunds[*]') refund
    ) as paid_back
    from lists, jsonb_array_elements(list -> 'coveredTransactions') receipt
  ), said as materialized (
    select paid ->> 'id' as id, max((paid ->> 'amount')::numeric) as amount
    from lists, lateral (
      select jsonb_path_query(list, 'lax $.deductions[*]')
      union all
      select jsonb_path_query(list, 'lax $.coveredTransactions[*].refunds[*]')
    ) entries(paid)
    group by 1
  )
  select coalesce(sum(amount), 0) from (
    select case when cash + paid_back >= 0 then cash + paid_back
      else greatest(cash + paid_back, -korvel.cash_gone_since(p_id, p_branch, sale)) end as amount
    from receipts
    union all
    select greatest((income ->> 'amount')::numeric, 0) from lists, jsonb_array_elements(list -> 'collections') income
    union all
    select greatest((opening ->> 'amount')::numeric, 0) from lists, jsonb_array_elements(list -> 'openingFloats') opening
    union all
    select -least(said.amount, known.amount)
    from said join (
      select id::text, amount from public.korvel_drawer_deductions
      where branch_id = p_branch and id = any(array(select korvel.uuid_or_null(said.id) from said))
      union all
      select local_id, amount from public.korvel_sale_refunds
      where business_id = (select business_id from public.korvel_branches where id = p_branch) and branch_id = p_branch
        and local_id = any(array(select said.id from said))
    ) known on known.id = said.id
    where not korvel.is_remitted(p_id, p_branch, '{}', array[said.id])
  ) cash
$$;
