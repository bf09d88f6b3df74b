-- Conversations of one person with the support team. A report may come from a workspace that has no place in
-- the cloud yet, so its business and branch are plain texts.
create table public.korvel_support_tickets (
  id uuid primary key default gen_random_uuid(),
  business_id text,
  branch_id text,
  owner_auth_user_id uuid not null default auth.uid() references auth.users on delete cascade,
  customer_email text,
  subject text not null,
  category text not null default 'customer_support',
  priority text not null default 'normal',
  status text not null default 'waiting_support',
  source text not null default 'in_app',
  last_message_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
create index korvel_support_tickets_owner on public.korvel_support_tickets (owner_auth_user_id, last_message_at desc);

create table public.korvel_support_messages (
  id uuid primary key default gen_random_uuid(),
  ticket_id uuid not null references public.korvel_support_tickets on delete cascade,
  sender_user_id uuid default auth.uid() references auth.users on delete set null,
  sender_role text not null default 'customer',
  message text not null,
  created_at timestamptz not null default now()
);
create index korvel_support_messages_ticket on public.korvel_support_messages (ticket_id, created_at);

alter table public.korvel_support_tickets enable row level security;
alter table public.korvel_support_messages enable row level security;
revoke update, delete on public.korvel_support_tickets, public.korvel_support_messages from authenticated;

create policy "own tickets" on public.korvel_support_tickets for select to authenticated
  using (owner_auth_user_id = (select auth.uid()));
create policy "open own tickets" on public.korvel_support_tickets for insert to authenticated
  with check (owner_auth_user_id = (select auth.uid()));
create policy "messages of own tickets" on public.korvel_support_messages for select to authenticated
  using (ticket_id in (select id from public.korvel_support_tickets));
-- Nobody writes in the name of the support team.
create policy "write to own tickets" on public.korvel_support_messages for insert to authenticated
  with check (
    ticket_id in (select id from public.korvel_support_tickets)
    and sender_user_id = (select auth.uid()) and sender_role = 'customer'
  );

create function korvel.note_support_message() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_support_tickets set last_message_at = greatest(last_message_at, new.created_at)
  where id = new.ticket_id;
  return null;
end
$$;
create trigger note_message after insert on public.korvel_support_messages
  for each row execute function korvel.note_support_message();
