-- A branch sees only its own staff. Whoever hires there somebody who works in another branch already would add them a second time,
-- with a second pay and a card of their own.
create function public.korvel_join_colleague(p_branch_id uuid, p_email text) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  found_id uuid;
begin
  perform korvel.need(p_branch_id, 'payroll.create', 'payroll.manage');
  update public.korvel_employees employee set
    assigned_branch_ids = coalesce(assigned_branch_ids, jsonb_build_array(employee.branch_id)) || to_jsonb(p_branch_id::text),
    updated_at = now()
  where business_id = (select business_id from public.korvel_branches where id = p_branch_id)
    -- By their file, or by the account with which they joined.
    and nullif(lower(btrim(p_email)), '') in (
      select lower(btrim(employee.email)) union all
      select lower(btrim(member.email)) from public.korvel_users member
      where member.business_id = employee.business_id and member.auth_user_id::text = employee.user_account_id
    ) and deleted_at is null and status in ('active', 'on_leave')
    -- Who leads somewhere is let in elsewhere by the owner alone.
    and korvel.is_staff(role_id) and korvel.is_staff(coalesce(app_role_id, role_id))
    and branch_id <> p_branch_id and not coalesce(assigned_branch_ids ? p_branch_id::text, false)
  returning id into found_id;
  return found_id;
end
$$;
grant execute on function public.korvel_join_colleague to authenticated;
