-- Whoever pays and is deleted before the device can tell of the payment still owes when the deletion arrives, and stays. Once
-- the debt is deleted as well they go, unless another device has sold to them meanwhile.
create table korvel.kept_debtors (
  business_id uuid not null references public.korvel_businesses on delete cascade,
  id uuid not null,
  kept_at timestamptz not null default now(),
  primary key (business_id, id)
);
alter table korvel.kept_debtors enable row level security;

create or replace function korvel.keep_debtors() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is null then
    return null;
  end if;
  execute format(
    'with kept as (
       insert into public.%I select gone.* from gone
       where exists (select from public.korvel_businesses where id = gone.business_id)
         and (gone.branch_id is null or exists (select from public.korvel_branches where id = gone.branch_id))
         and (
           select sum(case type when ''charge'' then amount else -amount end) <> 0 from public.korvel_credit_transactions
           where business_id = gone.business_id and %I = gone.id
         )
       on conflict do nothing returning business_id, id
     )
     insert into korvel.kept_debtors (business_id, id) select business_id, id from kept
     on conflict (business_id, id) do update set kept_at = now()',
    tg_table_name, case tg_table_name when 'korvel_customers' then 'customer_id' else 'credit_account_id' end
  );
  return null;
end
$$;

create function korvel.let_debtors_go() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  with settled as (
    delete from korvel.kept_debtors kept
    where kept_at > now() - interval '1 day'
      and exists (
        select from gone where gone.business_id = kept.business_id and kept.id in (gone.customer_id, gone.credit_account_id)
      )
      and not exists (
        select from public.korvel_credit_transactions line
        where line.business_id = kept.business_id and kept.id in (line.customer_id, line.credit_account_id)
      )
    returning business_id, id
  ), accounts as (
    delete from public.korvel_credit_accounts account using settled
    where account.business_id = settled.business_id and account.id = settled.id
  )
  delete from public.korvel_customers customer using settled
  where customer.business_id = settled.business_id and customer.id = settled.id;
  return null;
end
$$;
create trigger then_let_debtors_go after delete on public.korvel_credit_transactions
  referencing old table as gone for each statement execute function korvel.let_debtors_go();
