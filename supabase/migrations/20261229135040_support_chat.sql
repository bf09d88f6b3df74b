-- What somebody has read or put aside of a branch's notices, for all of their devices. A mark only ever reaches further: a phone that
-- was away brings nothing back.
create table public.korvel_notification_scope_states (
  auth_user_id uuid not null default auth.uid() references auth.users on delete cascade,
  business_id uuid not null,
  branch_id uuid not null,
  read_before timestamptz,
  dismissed_before timestamptz,
  updated_at timestamptz not null default now(),
  primary key (auth_user_id, business_id, branch_id),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create policy "own marks" on public.korvel_notification_scope_states for select to authenticated
  using (auth_user_id = (select auth.uid()));
create policy "set own marks" on public.korvel_notification_scope_states for insert to authenticated
  with check (
    auth_user_id = (select auth.uid())
    and branch_id in (select korvel.may('notifications.view', 'reports.view'))
  );
create policy "move own marks" on public.korvel_notification_scope_states for update to authenticated
  using (auth_user_id = (select auth.uid()))
  with check (
    auth_user_id = (select auth.uid())
    and branch_id in (select korvel.may('notifications.view', 'reports.view'))
  );
select korvel.guard_table('korvel_notification_scope_states');

create function korvel.keep_later_marks() returns trigger language plpgsql set search_path = '' as $$
begin
  new.read_before := least(greatest(new.read_before, old.read_before), clock_timestamp());
  new.dismissed_before := least(greatest(new.dismissed_before, old.dismissed_before), clock_timestamp());
  return new;
end
$$;
create trigger keep_later_marks before update on public.korvel_notification_scope_states
  for each row execute function korvel.keep_later_marks();

-- A message that is sent again, after an answer that got lost, is there once.
alter table public.korvel_support_messages
  add client_message_id uuid unique,
  add delivered_at timestamptz,
  add seen_at timestamptz;

create table public.korvel_support_attachments (
  id uuid primary key default gen_random_uuid(),
  ticket_id uuid not null references public.korvel_support_tickets on delete cascade,
  message_id uuid not null references public.korvel_support_messages on delete cascade,
  uploader_user_id uuid default auth.uid() references auth.users on delete set null,
  file_path text not null unique,
  file_name text not null,
  mime_type text not null,
  size_bytes bigint not null default 0,
  created_at timestamptz not null default now()
);
create index korvel_support_attachments_ticket on public.korvel_support_attachments (ticket_id, created_at);
create index korvel_support_attachments_message on public.korvel_support_attachments (message_id);
create policy "files of own tickets" on public.korvel_support_attachments for select to authenticated
  using (ticket_id in (select id from public.korvel_support_tickets));
-- Files that somebody else has put there would otherwise be read through a ticket of one's own.
create policy "send own files" on public.korvel_support_attachments for insert to authenticated
  with check (
    uploader_user_id = (select auth.uid())
    and split_part(file_path, '/', 1) = (select auth.uid())::text
    and length(file_path) < 300 and length(file_name) < 300 and length(mime_type) < 200
    and exists (
      select from public.korvel_support_messages message
      where message.id = message_id and message.ticket_id = korvel_support_attachments.ticket_id
        and message.sender_user_id = (select auth.uid())
    )
  );
select korvel.guard_table('korvel_support_attachments');

insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values (
  'korvel-support-attachments', 'korvel-support-attachments', false, 10 * 1024 * 1024,
  '{image/jpeg,image/png,image/webp,application/pdf,application/msword,application/vnd.openxmlformats-officedocument.wordprocessingml.document,application/vnd.ms-excel,application/vnd.openxmlformats-officedocument.spreadsheetml.sheet,text/plain}'
);

-- Each lies in the folder of whoever has sent it; what the support team has sent, in a ticket of whoever asked.
create function korvel.owns_support_file(p_bucket text, p_name text) returns boolean
language sql stable set search_path = '' as $$
  select p_bucket = 'korvel-support-attachments' and split_part(p_name, '/', 1) = (select auth.uid())::text
$$;
create policy "korvel support: read" on storage.objects for select to authenticated using (
  korvel.owns_support_file(bucket_id, name) or (
    bucket_id = 'korvel-support-attachments'
    and name in (select file_path from public.korvel_support_attachments)
  )
);
create policy "korvel support: add" on storage.objects for insert to authenticated
  with check (korvel.owns_support_file(bucket_id, name));
create policy "korvel support: remove" on storage.objects for delete to authenticated
  using (korvel.owns_support_file(bucket_id, name));

-- The support team's answers: what somebody wrote themselves, the team marks.
create function public.korvel_mark_my_support_messages_delivered(p_ticket_ids uuid[]) returns integer
language sql security definer set search_path = '' as $$
  with marked as (
    update public.korvel_support_messages message set delivered_at = now()
    from public.korvel_support_tickets ticket
    where ticket.id = message.ticket_id and ticket.owner_auth_user_id = auth.uid() and ticket.id = any(p_ticket_ids)
      and message.sender_role <> 'customer' and message.delivered_at is null
    returning 1
  )
  select count(*)::integer from marked
$$;

create function public.korvel_mark_my_support_messages_read(p_ticket_id uuid) returns integer
language sql security definer set search_path = '' as $$
  with marked as (
    update public.korvel_support_messages message
    set seen_at = now(), delivered_at = coalesce(message.delivered_at, now())
    from public.korvel_support_tickets ticket
    where ticket.id = message.ticket_id and ticket.owner_auth_user_id = auth.uid() and ticket.id = p_ticket_id
      and message.sender_role <> 'customer' and message.seen_at is null
    returning 1
  )
  select count(*)::integer from marked
$$;

-- A conversation is over a day after its last message. A question that nobody has answered waits for a month: the team may come to
-- it on Monday. What the app reports by itself stays with the team.
create function korvel.my_expired_support_tickets() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select ticket.id from public.korvel_support_tickets ticket
  where ticket.owner_auth_user_id = auth.uid() and ticket.source = 'live_chat'
    and ticket.last_message_at < now() - interval '24 hours'
    and (
      ticket.last_message_at < now() - interval '30 days' or (
        select message.sender_role <> 'customer' from public.korvel_support_messages message
        where message.ticket_id = ticket.id order by message.created_at desc, message.id limit 1
      )
    )
$$;

create function public.korvel_expired_support_attachment_paths() returns table (file_path text)
language sql stable security definer set search_path = '' as $$
  select file_path from public.korvel_support_attachments
  where ticket_id in (select korvel.my_expired_support_tickets())
$$;

create function public.korvel_purge_my_expired_support_conversations() returns integer
language sql security definer set search_path = '' as $$
  with purged as (
    delete from public.korvel_support_tickets where id in (select korvel.my_expired_support_tickets()) returning 1
  )
  select count(*)::integer from purged
$$;

grant execute on function
  public.korvel_mark_my_support_messages_delivered, public.korvel_mark_my_support_messages_read,
  public.korvel_expired_support_attachment_paths, public.korvel_purge_my_expired_support_conversations,
  korvel.owns_support_file
to authenticated;

-- Devices follow their tickets alone: whatever happens in one touches it.
create function korvel.touch_support_ticket() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_support_tickets set last_message_at = last_message_at where id = new.ticket_id;
  return null;
end
$$;
create trigger touch_ticket after update of delivered_at, seen_at on public.korvel_support_messages
  for each row when (new.sender_role = 'customer') execute function korvel.touch_support_ticket();
create trigger touch_ticket after insert on public.korvel_support_attachments
  for each row execute function korvel.touch_support_ticket();
select korvel.announce_rows('korvel_support_tickets');
