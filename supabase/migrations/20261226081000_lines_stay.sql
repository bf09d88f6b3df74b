-- A line of utang or points stays what it was when it was written, also for whoever gives it another id: cashiers could make
-- a debt smaller, and another business could move a payment of its own to an account of this one.
do $$
declare
  name text;
begin
  foreach name in array array['korvel_credit_transactions', 'korvel_loyalty_entries', 'korvel_customer_passes'] loop
    execute format('drop trigger keep_first on public.%I', name);
    execute format(
      'create trigger keep_first before update on public.%I
         for each row when (old is distinct from new) execute function korvel.keep_first()', name
    );
  end loop;
end
$$;

-- An account belongs to one branch. Its id can be known before it is opened: what others have written for it does not count.
create or replace function korvel.owed_on(p_account_id uuid) returns numeric language sql stable set search_path = '' as $$
  select coalesce(sum(case line.type when 'charge' then line.amount else -line.amount end), 0)
  from public.korvel_credit_transactions line
  join public.korvel_credit_accounts account on account.id = line.credit_account_id
    and account.business_id = line.business_id and account.branch_id = line.branch_id
  where line.credit_account_id = p_account_id
$$;
