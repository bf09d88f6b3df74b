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

drop function public.korvel_waiting_invitation();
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

grant execute on function public.korvel_waiting_invitation, public.korvel_put_off_invitation to authenticated;
