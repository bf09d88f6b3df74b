-- A customer and their account are deleted one after the other. A debt that arrived between the two found the account, and
-- nobody brought the customer back: somebody without a name owed it.
create or replace function korvel.find_debtor() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.korvel_credit_accounts where business_id = new.business_id and id = new.credit_account_id
  ) and exists (
    select from public.korvel_customers where business_id = new.business_id and id = new.customer_id
  ) then
    return new;
  end if;
  insert into public.korvel_customers (id, business_id, branch_id, customer_name, created_at)
  select new.customer_id, new.business_id, new.branch_id, coalesce((
    select nullif(record_payload ->> 'customerName', '') from public.korvel_transactions
    where business_id = new.business_id and branch_id = new.branch_id and local_id = korvel.sale_in(new.source_id)
  ), 'Customer'), now()
  on conflict do nothing;
  insert into public.korvel_credit_accounts (id, business_id, branch_id, customer_id, credit_limit, created_at)
  values (new.credit_account_id, new.business_id, new.branch_id, new.customer_id, 0, now())
  on conflict do nothing;
  return new;
end
$$;
