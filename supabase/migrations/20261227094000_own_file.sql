-- Whoever looks after the staff could write anew what others have noted about them. As with pay, only the owner has nobody above.
create policy "nobody's own is changed" on public.korvel_hr_records as restrictive for update to authenticated using (
  business_id in (select korvel.owned_businesses()) or not exists (
    select from public.korvel_employees own
    where own.user_account_id = (select auth.uid())::text and own.id::text = record ->> 'employeeId'
  )
);
