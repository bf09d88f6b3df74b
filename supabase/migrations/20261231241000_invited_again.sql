-- Whoever has lost their phone is invited anew, for the next one. They work there already: nobody asks them whether they want to
-- work there "too".
create or replace function public.korvel_waiting_invitation(p_even_put_off boolean default false) returns jsonb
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
    'works_already', reader.works_already and not exists (
      select from public.korvel_users member
      where member.auth_user_id = auth.uid() and member.business_id = waiting.business_id and member.status = 'active'
    )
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

