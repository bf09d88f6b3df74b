-- Customers and what they owe. A balance is the sum of its lines, here as on every device: lines are added and never
-- changed, so that tills that were apart end with the same.

create table public.korvel_customers (
  id uuid primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  -- Null: a customer of every branch.
  branch_id uuid,
  customer_name text not null,
  phone text,
  email text,
  birthday text,
  address text,
  notes text,
  price_tier text,
  customer_kind text,
  business_name text,
  distribution_access_enabled boolean,
  photo_file_id text,
  photo_metadata jsonb,
  status text not null default 'active' check (status in ('active', 'archived')),
  contacts jsonb,
  addresses jsonb,
  tags jsonb,
  remarks jsonb,
  created_at timestamptz not null default now(),
  created_by text,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_customers (business_id, branch_id, updated_at desc);

create table public.korvel_customer_events (
  id uuid primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid,
  customer_id uuid not null,
  type text not null,
  title text not null,
  details jsonb,
  created_at timestamptz not null,
  created_by text,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

create table public.korvel_credit_accounts (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  customer_id uuid not null,
  credit_limit numeric not null check (credit_limit >= 0),
  due_date date,
  notes text,
  created_at timestamptz not null,
  created_by text,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_credit_accounts (business_id, customer_id);

create table public.korvel_credit_transactions (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  credit_account_id uuid not null,
  customer_id uuid not null,
  type text not null check (type in ('charge', 'payment', 'return')),
  amount numeric not null check (amount > 0),
  description text not null,
  payment_method text,
  payment_notes text,
  source_type text,
  source_id text,
  reference_number text,
  occurred_on date,
  location text,
  remittance_collection_id uuid,
  created_at timestamptz not null,
  created_by text,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_credit_transactions (credit_account_id, created_at desc);

create table public.korvel_credit_settings (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  record jsonb not null,
  updated_at timestamptz not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

-- As korvel.write_with_right, also for records of the whole business.
create function korvel.write_in_business_with_right(
  p_table text, p_writes text[], p_rights text[], p_default_roles text[] default '{owner,super_admin,branch_sales_manager}'
) returns void language plpgsql set search_path = '' as $$
declare
  command text;
begin
  foreach command in array p_writes loop
    execute format(
      'create policy "right to %2$s" on public.%1$I as restrictive for %2$s to authenticated %3$s (
         branch_id in (select korvel.branches_with_right(%4$L, %5$L))
         or branch_id is null and business_id in (select korvel.businesses_with_right(%4$L, %5$L)))',
      p_table, command, case command when 'insert' then 'with check' else 'using' end, p_rights, p_default_roles
    );
  end loop;
end
$$;

-- What two devices have entered for the same thing, each on its own, is there once: the first one holds.
create function korvel.keep_first() returns trigger language plpgsql set search_path = '' as $$
begin
  return old;
end
$$;
create trigger keep_first before update on public.korvel_credit_transactions
  for each row when (old.id = new.id and old is distinct from new) execute function korvel.keep_first();

select korvel.share_with_members('korvel_customers', '{insert,update,delete}', 'customers');
select korvel.share_with_members('korvel_customer_events', '{insert,delete}', 'customers');
select korvel.share_with_members('korvel_credit_accounts', '{insert,update,delete}', 'credit');
select korvel.share_with_members('korvel_credit_transactions', '{insert,update,delete}', 'credit');
select korvel.share_with_members('korvel_credit_settings', '{insert,update}', 'credit');

select korvel.write_in_business_with_right(
  table_name, writes, '{customers.manage,customers.add,pos.use}',
  '{owner,super_admin,branch_sales_manager,cashier,customer_service,vertical_operator}'
) from (values
  ('korvel_customers', '{insert,update}'::text[]),
  ('korvel_customer_events', '{insert}')
) written(table_name, writes);
select korvel.write_in_business_with_right(table_name, '{delete}', '{customers.delete}')
from unnest(
  '{korvel_customers,korvel_customer_events,korvel_credit_accounts,korvel_credit_transactions}'::text[]
) table_name;
select korvel.write_with_right(
  table_name, '{insert,update}', '{credit.manage,credit.edit,pos.use}',
  '{owner,super_admin,branch_sales_manager,cashier,customer_service}'
) from unnest('{korvel_credit_accounts,korvel_credit_transactions}'::text[]) table_name;
select korvel.write_with_right('korvel_credit_settings', '{insert,update}', '{credit.edit}');

select korvel.sync_table('korvel_customers', '{customers}');
select korvel.sync_table('korvel_customer_events', '{customers}');
select korvel.sync_table('korvel_credit_settings', '{customers}');
select korvel.sync_table('korvel_credit_accounts', '{customers}');
select korvel.sync_table('korvel_credit_transactions', '{customers}');
