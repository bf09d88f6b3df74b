-- Whoever loses a phone often chooses a new password as well. That ends the sign-in of the old one, which then could not ask whether
-- its holder was sent away meanwhile, and went on showing what it had.
create table korvel.lost_access (
  user_id uuid primary key references auth.users on delete cascade,
  at timestamptz not null default now()
);
alter table korvel.lost_access enable row level security;

create or replace function korvel.end_sign_ins() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.korvel_users where auth_user_id = new.auth_user_id and status = 'active') then
    return null;
  end if;
  insert into korvel.ended_sign_ins (session_id) select id from auth.sessions where user_id = new.auth_user_id
  on conflict do nothing;
  insert into korvel.lost_access (user_id) values (new.auth_user_id) on conflict (user_id) do update set at = now();
  return null;
end
$$;

-- For a device without a sign-in, which knows its holder's id and when it was last told that they work here.
create function public.korvel_public_lost_access(p_user_id uuid, p_since timestamptz) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from korvel.lost_access where user_id = p_user_id and at > p_since)
$$;
grant execute on function public.korvel_public_lost_access to anon, authenticated;
