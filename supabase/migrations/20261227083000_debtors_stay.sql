-- A customer may be deleted on one device while another, without a network, sells to them on utang. The debt was then in the
-- books of nobody: its account was gone. Whoever owes, or is owed, stays until that is settled.

-- The deletion comes last. By statement and behind `sync_delete`, so that devices hear that the record is back.
create function korvel.keep_debtors() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is null then
    return null;
  end if;
  execute format(
    'insert into public.%I select gone.* from gone
     where exists (select from public.korvel_businesses where id = gone.business_id)
       and (gone.branch_id is null or exists (select from public.korvel_branches where id = gone.branch_id))
       and (
         select sum(case type when ''charge'' then amount else -amount end) <> 0 from public.korvel_credit_transactions
         where business_id = gone.business_id and %I = gone.id
       )
     on conflict do nothing',
    tg_table_name, case tg_table_name when 'korvel_customers' then 'customer_id' else 'credit_account_id' end
  );
  return null;
end
$$;
create index korvel_credit_transactions_of_customer on public.korvel_credit_transactions (customer_id);
create trigger then_keep_debtors after delete on public.korvel_customers
  referencing old table as gone for each statement execute function korvel.keep_debtors();
create trigger then_keep_debtors after delete on public.korvel_credit_accounts
  referencing old table as gone for each statement execute function korvel.keep_debtors();

-- The debt comes last. The receipt knows whose it is.
create function korvel.find_debtor() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.korvel_credit_accounts where id = new.credit_account_id) then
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
create trigger find_debtor before insert on public.korvel_credit_transactions
  for each row when (auth.uid() is not null) execute function korvel.find_debtor();

-- And so do the proofs of what they have paid.
create or replace function korvel.forget_customer() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.korvel_credit_transactions where business_id = old.business_id and customer_id = old.id
    having sum(case type when 'charge' then amount else -amount end) <> 0
  ) and auth.uid() is not null then
    return null;
  end if;
  delete from public.korvel_credit_payment_requests where customer_id = old.id and business_id = old.business_id;
  delete from public.korvel_reward_claims where customer_id = old.id and business_id = old.business_id;
  return null;
end
$$;
