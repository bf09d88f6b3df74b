-- Points, cards, rewards and memberships, and the pass on which customers see their own. What is on a card is the sum of its
-- entries: tills that are apart add theirs, and nobody publishes a total.

create table public.korvel_loyalty_entries (
  id uuid primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid,
  customer_id uuid not null,
  -- Whose stamps they are. Null: points, which hold in the whole business.
  program_id uuid,
  transaction_id text,
  source_loyalty_id uuid,
  action text not null check (action in ('earned', 'redeemed', 'reversed')),
  points_delta numeric not null,
  points_value numeric,
  reason text,
  rule_snapshot jsonb,
  metadata jsonb,
  created_at timestamptz not null,
  created_by text,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_loyalty_entries (customer_id, program_id);

create table public.korvel_customer_reward_programs (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  program_type text not null check (program_type in ('points', 'punch', 'membership')),
  program_name text not null,
  status text not null check (status in ('active', 'inactive')),
  public_registration_enabled boolean not null default false,
  configuration jsonb not null default '{}',
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_customer_reward_programs (branch_id);

create table public.korvel_customer_program_enrollments (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  customer_id uuid not null,
  program_id uuid not null,
  card_number text not null,
  status text not null check (status in ('active', 'pending_payment', 'declined', 'expired')),
  joined_at timestamptz not null,
  starts_at date,
  expires_at date,
  payment_method text,
  payment_reference text,
  payment_submitted_at timestamptz,
  reviewed_at timestamptz,
  -- What the customer pays for, and what they have asked for instead.
  plan jsonb,
  requested_plan jsonb,
  membership_plan_requested_at timestamptz,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_customer_program_enrollments (customer_id);

create table public.korvel_loyalty_rewards (
  id uuid primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid,
  reward_type text not null,
  reward_name text not null,
  description text,
  points_cost numeric not null check (points_cost >= 1),
  cash_value numeric,
  reference_id text,
  reference_label text,
  status text not null check (status in ('active', 'archived')),
  created_at timestamptz not null,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

-- One-time codes for a reward. The cloud alone makes and takes them, so that none is given out twice.
create table public.korvel_reward_claims (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  customer_id uuid not null,
  -- Of a card, or of the catalogue that points buy from.
  enrollment_id uuid,
  program_id uuid,
  program_type text,
  reward_id uuid,
  -- Of the card's catalogue.
  item_id text,
  reward_name text not null,
  reward_type text not null,
  claim_code text not null unique,
  status text not null check (status in ('pending', 'redeemed', 'cancelled')),
  -- In points or stamps.
  requirement numeric not null default 0,
  snapshot jsonb not null default '{}',
  created_at timestamptz not null default now(),
  expires_at timestamptz not null,
  redeemed_at timestamptz,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_reward_claims (customer_id, status);

-- Whoever holds the token sees this customer's card, and nothing else. It is random: nobody guesses one.
create table public.korvel_customer_passes (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  customer_id uuid not null,
  public_token uuid not null unique,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create trigger keep_first before update on public.korvel_customer_passes
  for each row when (old.id = new.id and old is distinct from new) execute function korvel.keep_first();
create trigger keep_first before update on public.korvel_loyalty_entries
  for each row when (old.id = new.id and old is distinct from new) execute function korvel.keep_first();

-- The link by which customers join the cards of a branch themselves.
create table public.korvel_customer_registration_portals (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  public_token uuid not null unique,
  status text not null check (status in ('active', 'closed')),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

-- What customers say they have paid of their utang, with a picture that proves it.
create table public.korvel_credit_payment_requests (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  customer_id uuid not null,
  credit_account_id uuid not null,
  amount numeric not null check (amount > 0),
  payment_method text not null check (payment_method in ('counter_cash', 'gcash', 'maya')),
  payment_reference text,
  proof_data_url text,
  status text not null check (status in ('pending', 'approved', 'rejected')),
  review_note text,
  linked_credit_transaction_id uuid,
  created_at timestamptz not null default now(),
  reviewed_at timestamptz,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_credit_payment_requests (branch_id, status, created_at desc);

create table public.korvel_memberships (
  id uuid primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid,
  customer_id uuid not null,
  membership_id text not null,
  tier text not null default 'premium',
  status text not null,
  starts_at date not null,
  expires_at date,
  benefits jsonb not null default '{}',
  cancelled_reason text,
  created_at timestamptz not null,
  created_by text,
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_memberships (business_id, membership_id);
-- Two tills that were apart give out the same number: the later one gets the next.
create function korvel.number_membership() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('memberships of ' || new.business_id, 0));
  if exists (
    select from public.korvel_memberships other
    where other.business_id = new.business_id and other.membership_id = new.membership_id and other.id <> new.id
  ) then
    select 'PM-' || lpad((max(substr(membership_id, 4)::bigint) + 1)::text, 6, '0') into new.membership_id
    from public.korvel_memberships where business_id = new.business_id and membership_id ~ '^PM-\d{1,12}$';
  end if;
  return new;
end
$$;
create trigger number_membership before insert on public.korvel_memberships
  for each row execute function korvel.number_membership();

create table public.korvel_membership_history (
  id uuid primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid,
  customer_id uuid not null,
  record jsonb not null,
  updated_at timestamptz not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);

select korvel.share_with_members(table_name, writes, 'customers') from (values
  ('korvel_loyalty_entries', '{insert,update,delete}'::text[]),
  ('korvel_customer_reward_programs', '{insert,update,delete}'),
  ('korvel_customer_program_enrollments', '{insert,update,delete}'),
  ('korvel_loyalty_rewards', '{insert,update}'),
  ('korvel_reward_claims', '{}'),
  ('korvel_customer_passes', '{insert,update,delete}'),
  ('korvel_customer_registration_portals', '{insert,update}'),
  ('korvel_memberships', '{insert,update,delete}'),
  ('korvel_membership_history', '{insert,delete}')
) shared(table_name, writes);
select korvel.share_with_members('korvel_credit_payment_requests', '{}', 'credit');

-- Points and cards are given at the counter; what they are worth is for those who set the prices.
select korvel.write_in_business_with_right(
  table_name, writes, '{loyalty.manage,membership.manage,pos.use}',
  '{owner,super_admin,branch_sales_manager,cashier,customer_service}'
) from (values
  ('korvel_loyalty_entries', '{insert,update}'::text[]),
  ('korvel_customer_program_enrollments', '{insert,update}'),
  ('korvel_customer_passes', '{insert,update}'),
  ('korvel_memberships', '{insert,update}'),
  ('korvel_membership_history', '{insert}')
) written(table_name, writes);
select korvel.write_in_business_with_right(table_name, '{delete}', '{customers.delete}') from unnest(
  '{korvel_loyalty_entries,korvel_customer_program_enrollments,korvel_customer_passes,korvel_memberships,korvel_membership_history}'::text[]
) table_name;
select korvel.write_in_business_with_right(
  table_name, writes, '{membership.manage,settings.manage}',
  '{owner,super_admin,branch_sales_manager,customer_service}'
) from (values
  ('korvel_customer_reward_programs', '{insert,update,delete}'::text[]),
  ('korvel_loyalty_rewards', '{insert,update}'),
  ('korvel_customer_registration_portals', '{insert,update}')
) written(table_name, writes);

select korvel.sync_table(table_name, '{loyalty}') from unnest(
  '{korvel_loyalty_entries,korvel_customer_reward_programs,korvel_customer_program_enrollments,korvel_loyalty_rewards,korvel_reward_claims,korvel_customer_passes,korvel_customer_registration_portals,korvel_memberships,korvel_membership_history}'::text[]
) table_name;
