-- What customers have ordered for another day, with what they have paid of it. Every till of the branch takes the rest.
create table public.korvel_advance_orders (
  id uuid primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  branch_id uuid not null,
  record jsonb not null,
  updated_at timestamptz not null,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on public.korvel_advance_orders (business_id, branch_id, updated_at desc);
select korvel.share_with_members('korvel_advance_orders', p_kind => 'sales');
select korvel.sync_table('korvel_advance_orders', '{customers}');
