-- A reset code has six digits, and anybody may have one sent to any address or open a business and invite it. The limits are
-- each sender's own, so that nobody uses up those of somebody else, and wrong codes are counted against the code that was
-- sent: a new one can always be tried.
drop function public.korvel_allow_mail_attempt(text, text);
drop table korvel.mail_attempts;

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

grant execute on function public.korvel_allow_reset_mail, public.korvel_allow_reset_code to service_role;

-- Why the caller may not have this address invited by mail; null when they may.
create function public.korvel_refuse_invitation_mail(p_email text) returns text
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (select from auth.users where id = auth.uid() and email_confirmed_at is not null) then
    return 'your_own_email_is_not_confirmed';
  end if;
  if not korvel.count_mail('invitation', p_email, auth.uid()::text, 50) then
    return 'too_many_invitation_emails_today';
  end if;
  return null;
end
$$;
grant execute on function public.korvel_refuse_invitation_mail to authenticated;
