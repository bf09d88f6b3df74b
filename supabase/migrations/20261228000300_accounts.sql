-- How people come into a business, pictures that anyone may see, and the support team.

-- Invitations that give an employee access to the app. The owner makes them; the edge function sends them.
create table public.korvel_employee_invitations (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  local_id text not null,
  email text not null check (email = lower(btrim(email)) and email like '%_@_%'),
  full_name text,
  phone text,
  role_id text not null check (
    role_id in (
      'owner', 'owner_monitor', 'branch_sales_manager', 'cashier', 'customer_service', 'vertical_operator',
      'schedule_supervisor', 'super_admin'
    )
  ),
  workspace_app text not null default 'korvel' check (workspace_app in ('korvel', 'tovani')),
  status text not null default 'pending' check (status in ('pending', 'accepted', 'cancelled', 'inactive')),
  email_delivery_status text not null default 'not_configured',
  email_delivery_error text,
  email_provider_message_id text,
  email_last_attempted_at timestamptz,
  accepted_by uuid references auth.users on delete set null,
  accepted_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (business_id, local_id)
);
create index korvel_employee_invitations_email on public.korvel_employee_invitations (email) where status = 'pending';
create policy "owners read" on public.korvel_employee_invitations for select to authenticated
  using (business_id in (select korvel.owned_businesses()));
create policy "owners invite" on public.korvel_employee_invitations for insert to authenticated
  with check (business_id in (select korvel.owned_businesses()) and status = 'pending');
create policy "owners follow up" on public.korvel_employee_invitations for update to authenticated
  using (business_id in (select korvel.owned_businesses()));
select korvel.guard_table('korvel_employee_invitations');

-- Anybody can open a business and invite any address. Whoever has a place already is asked before they get another one:
-- an invitation is looked at first, and accepted by its own id.

-- Those that wait for the caller's own, confirmed e-mail address, newest first. One that is a month old lets nobody in any
-- more, nor does one from before they lost their place in the business.
create function korvel.waiting_invitations() returns setof public.korvel_employee_invitations
language sql stable security definer set search_path = '' as $$
  select waiting.* from public.korvel_employee_invitations waiting
  join auth.users caller on caller.id = auth.uid() and caller.email_confirmed_at is not null
    and lower(caller.email) = waiting.email
  where waiting.status = 'pending' and waiting.updated_at > now() - interval '30 days'
    and not exists (
      select from public.korvel_users member
      where member.auth_user_id = caller.id and member.business_id = waiting.business_id
        and member.status <> 'active' and member.updated_at >= waiting.updated_at
    )
  order by waiting.created_at desc
$$;

-- Whoever was asked whether they work in another business too, and said "not now", is asked again by the link in the
-- invitation's mail, and not by each login.
create table korvel.put_off_businesses (
  account uuid not null references auth.users on delete cascade,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  primary key (account, business_id)
);
alter table korvel.put_off_businesses enable row level security;

create function public.korvel_put_off_invitation(p_invitation_id uuid) returns void
language sql security definer set search_path = '' as $$
  insert into korvel.put_off_businesses (account, business_id)
  select auth.uid(), waiting.business_id from korvel.waiting_invitations() waiting where waiting.id = p_invitation_id
  on conflict do nothing
$$;

-- The newest of them, with what its reader decides by; null when there is none. A business can bear any name: its owner's
-- e-mail tells it from another one of that name.
create function public.korvel_waiting_invitation(p_even_put_off boolean default false) returns jsonb
language sql stable security definer set search_path = '' as $$
  with reader as (
    select
      exists (
        select from public.korvel_users member where member.auth_user_id = auth.uid() and member.status = 'active'
      ) as works_already,
      p_even_put_off or exists (
        select from jsonb_array_elements(coalesce(auth.jwt() -> 'amr', '[]')) way
        where way ->> 'method' in ('otp', 'magiclink', 'invite')
      ) as wants_all
  )
  select jsonb_build_object(
    'id', waiting.id,
    'business_name', left(business.business_name, 80),
    'role_id', waiting.role_id,
    'owner_name', left(owner.full_name, 80),
    'owner_email', owner.email,
    'works_already', reader.works_already
  )
  from korvel.waiting_invitations() waiting
  cross join reader
  join public.korvel_businesses business on business.id = waiting.business_id
  left join lateral (
    -- Anybody can sign up with somebody else's address, as long as it need not be confirmed.
    select member.full_name, case when account.email_confirmed_at is not null then account.email end as email
    from public.korvel_users member
    join auth.users account on account.id = member.auth_user_id
    where member.business_id = business.id and member.role_id = 'owner' and member.status = 'active'
    order by member.created_at limit 1
  ) owner on true
  where reader.wants_all or not reader.works_already or not exists (
    select from korvel.put_off_businesses later
    where later.account = auth.uid() and later.business_id = waiting.business_id
  )
  limit 1
$$;

create function public.korvel_accept_employee_invitation(
  p_invitation_id uuid, out accepted boolean, out workspace_app text, out business_id uuid, out branch_id uuid
) language plpgsql security definer set search_path = '' as $$
declare
  invitation public.korvel_employee_invitations;
begin
  accepted := false;
  select * into invitation from public.korvel_employee_invitations
  where id = p_invitation_id and id in (select waiting.id from korvel.waiting_invitations() waiting) for update;
  if invitation.id is null then
    return;
  end if;
  insert into public.korvel_users as member (
    auth_user_id, business_id, branch_id, role_id, status, full_name, email
  ) values (
    auth.uid(), invitation.business_id, invitation.branch_id, invitation.role_id, 'active', invitation.full_name,
    invitation.email
  )
  on conflict on constraint korvel_users_auth_user_id_business_id_branch_id_key do update set
    role_id = excluded.role_id, status = 'active', updated_at = now()
  -- An owner who opens a link meant for somebody else stays the owner.
  where member.role_id <> 'owner';
  update public.korvel_employee_invitations
  set status = 'accepted', accepted_by = auth.uid(), accepted_at = now(), updated_at = now()
  where id = invitation.id;
  accepted := true;
  workspace_app := invitation.workspace_app;
  business_id := invitation.business_id;
  branch_id := invitation.branch_id;
end
$$;

-- Ends what an accepted invitation gave. Answers false when there was nothing to end.
create function public.korvel_revoke_employee_access(p_business_id uuid, p_local_id text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  invitation public.korvel_employee_invitations;
begin
  if p_business_id is null or p_business_id not in (select korvel.owned_businesses()) then
    raise exception 'owner_membership_required' using errcode = '42501';
  end if;
  select * into invitation from public.korvel_employee_invitations
  where business_id = p_business_id and local_id = p_local_id and status = 'accepted' for update;
  update public.korvel_users set status = 'inactive', updated_at = now()
  where auth_user_id = invitation.accepted_by and business_id = p_business_id
    and branch_id = invitation.branch_id and role_id <> 'owner';
  if not found then
    return false;
  end if;
  update public.korvel_employee_invitations set status = 'inactive', updated_at = now() where id = invitation.id;
  return true;
end
$$;

-- Whoever signed up with somebody else's address knows its password. The link that an invited employee opens confirms the
-- address: before it goes out, nothing of that account may be left but its name.
create function public.korvel_disown_unconfirmed_account(p_email text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  account uuid;
begin
  update auth.users set encrypted_password = null, updated_at = now()
  where email = lower(btrim(p_email)) and email_confirmed_at is null returning id into account;
  delete from auth.sessions where user_id = account;
end
$$;

create table korvel.sent_mails (
  purpose text not null check (purpose in ('reset', 'invitation')),
  address_hash bytea not null,
  sender_hash bytea not null,
  codes_tried integer not null default 0,
  sent_at timestamptz not null default now()
);
create index sent_mails_to on korvel.sent_mails (address_hash, purpose, sent_at);
create index sent_mails_by on korvel.sent_mails (sender_hash, purpose);
alter table korvel.sent_mails enable row level security;

create function korvel.hash_of(p_text text) returns bytea language sql immutable set search_path = '' as $$
  select sha256(convert_to(lower(btrim(coalesce(p_text, ''))), 'utf8'))
$$;

-- From where somebody calls who has no account: what the platform says, not what callers can write themselves. Whoever has one
-- address of the newer kind has as many more as they like, all with the same beginning.
create function korvel.caller_address() returns text language plpgsql stable set search_path = '' as $$
declare
  headers constant jsonb := nullif(current_setting('request.headers', true), '');
  address constant text := coalesce(
    headers ->> 'cf-connecting-ip', btrim(split_part(headers ->> 'x-forwarded-for', ',', -1)), ''
  );
begin
  return case when address like '%:%' then host(network(set_masklen(address::inet, 64))) else address end;
exception when invalid_text_representation then
  return address;
end
$$;

-- Counts a mail, unless there were too many today: from this sender to this address, from this sender at all, or to this
-- address from everybody.
create function korvel.count_mail(p_purpose text, p_email text, p_sender text, p_most_by_sender integer) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  address constant bytea := korvel.hash_of(p_email);
  sender constant bytea := korvel.hash_of(p_sender);
begin
  perform pg_advisory_xact_lock(hashtextextended('mail by ' || encode(sender, 'hex'), 0));
  perform pg_advisory_xact_lock(hashtextextended('mail to ' || encode(address, 'hex'), 0));
  delete from korvel.sent_mails where ctid = any(array(
    select ctid from korvel.sent_mails where sent_at < now() - interval '1 day' for update skip locked
  ));
  insert into korvel.sent_mails (purpose, address_hash, sender_hash)
  select p_purpose, address, sender from korvel.sent_mails
  where purpose = p_purpose and (address_hash = address or sender_hash = sender)
  having count(*) filter (where address_hash = address and sender_hash = sender) < 10
    and count(*) filter (where sender_hash = sender) < p_most_by_sender
    and count(*) filter (where address_hash = address) < 50;
  return found;
end
$$;

-- For the edge function that resets passwords. Half a town may share the address from which its phones reach the network.
create function public.korvel_allow_reset_mail(p_email text, p_sender text) returns boolean
language sql security definer set search_path = '' as $$
  select korvel.count_mail('reset', p_email, p_sender, 1000)
$$;

create function public.korvel_allow_reset_code(p_email text) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  update korvel.sent_mails set codes_tried = codes_tried + 1
  where codes_tried < 5 and ctid = (
    select ctid from korvel.sent_mails where address_hash = korvel.hash_of(p_email) and purpose = 'reset'
    order by sent_at desc limit 1 for update
  );
  return found;
end
$$;

-- Why the caller may not have this address invited by mail; null when they may. The address of a till is nobody's, and counts
-- as confirmed.
create function public.korvel_refuse_invitation_mail(p_email text) returns text
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (
    select from auth.users
    where id = auth.uid() and email_confirmed_at is not null and not coalesce(raw_app_meta_data ? 'till', false)
  ) then
    return 'your_own_email_is_not_confirmed';
  end if;
  if not korvel.count_mail('invitation', p_email, auth.uid()::text, 50) then
    return 'too_many_invitation_emails_today';
  end if;
  return null;
end
$$;

-- Pictures that anyone may see: logos on receipts, product photos. They lie under "<business>/…", and only those who keep
-- its settings or its catalogue put them there: a cashier could put another logo on every receipt.
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values (
  'korvel-public-media', 'korvel-public-media', true, 10 * 1024 * 1024, '{image/jpeg,image/png,image/webp}'
);

create function korvel.owns_media(p_bucket text, p_name text) returns boolean
language sql stable set search_path = '' as $$
  select p_bucket = 'korvel-public-media' and split_part(p_name, '/', 1) in (
    select business::text
    from korvel.may('products.create', 'products.edit', 'inventory.manage', 'settings.manage', 'store_profile.manage') business
  )
$$;

create policy "korvel media: read" on storage.objects for select to authenticated
  using (korvel.owns_media(bucket_id, name));
create policy "korvel media: add" on storage.objects for insert to authenticated
  with check (korvel.owns_media(bucket_id, name));
create policy "korvel media: replace" on storage.objects for update to authenticated
  using (korvel.owns_media(bucket_id, name));
create policy "korvel media: remove" on storage.objects for delete to authenticated
  using (korvel.owns_media(bucket_id, name));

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
select korvel.guard_table('korvel_support_tickets'), korvel.guard_table('korvel_support_messages');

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

-- The support team answers to this address, and takes it for the sender's. So it does with the business: somebody else's says
-- nothing. Anybody may write, also without an account: what is longer than a question is cut off.
create function korvel.sign_support_ticket() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is null then
    return new;
  elsif (
    select count(*) >= 20 from public.korvel_support_tickets
    where owner_auth_user_id = auth.uid() and created_at > now() - interval '1 hour'
  ) then
    raise exception 'Please wait for an answer to your earlier questions.';
  end if;
  new.customer_email := nullif(auth.email(), '');
  if exists (select from public.korvel_businesses where id::text = lower(new.business_id))
    and lower(new.business_id) not in (select business::text from korvel.employing_businesses() business)
  then
    new.business_id := null;
    new.branch_id := null;
  end if;
  new.business_id := left(new.business_id, 80);
  new.branch_id := left(new.branch_id, 80);
  new.subject := left(new.subject, 300);
  new.category := left(new.category, 80);
  new.priority := left(new.priority, 80);
  new.status := left(new.status, 80);
  new.source := left(new.source, 80);
  return new;
end
$$;
create trigger sign_ticket before insert on public.korvel_support_tickets
  for each row execute function korvel.sign_support_ticket();

create function korvel.shorten_support_message() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if (
    select count(*) >= 100 from public.korvel_support_messages
    where ticket_id = new.ticket_id and created_at > now() - interval '1 hour'
  ) then
    raise exception 'Please wait for an answer to your earlier questions.';
  end if;
  new.message := left(new.message, 8000);
  return new;
end
$$;
create trigger shorten_message before insert on public.korvel_support_messages
  for each row when (auth.uid() is not null) execute function korvel.shorten_support_message();

grant execute on function
  public.korvel_put_off_invitation, public.korvel_waiting_invitation, public.korvel_accept_employee_invitation,
  public.korvel_revoke_employee_access, public.korvel_refuse_invitation_mail, korvel.owns_media
to authenticated;
