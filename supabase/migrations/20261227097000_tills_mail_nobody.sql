-- The address of a till is nobody's, and counted as confirmed: a stranger without one had a till made for each 50 invitations.
create or replace function public.korvel_refuse_invitation_mail(p_email text) returns text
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
