-- An employee whose page heard no answer asks again: the owner was asked for the same days twice, and called off only one of them
-- when they came to work after all. The function is as it was otherwise.
create or replace function public.korvel_employee_portal_request_leave(
  p_public_token text, p_pin text, p_leave_type_id uuid, p_starts_at date, p_ends_at date, p_reason text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  employee public.korvel_employees;
  refusal text;
  days integer;
begin
  select * into employee from korvel.employee_of_pass(p_public_token);
  refusal := case when employee.id is null then 'employee_pass_unavailable' else korvel.portal_refusal(employee, p_pin) end;
  if refusal is not null then
    return jsonb_build_object('code', refusal);
  elsif not exists (
    select from public.korvel_hr_leave_types
    where id = p_leave_type_id and business_id = employee.business_id and active
      and (branch_id is null or branch_id = employee.branch_id)
  ) then
    return jsonb_build_object('code', 'this_kind_of_leave_is_no_longer_there');
  elsif p_ends_at < p_starts_at or p_ends_at > p_starts_at + 366 then
    return jsonb_build_object('code', 'the_last_day_of_leave_is_before_the_first');
  elsif exists (
    select from public.korvel_hr_leave_requests
    where business_id = employee.business_id and employee_id = employee.id and leave_type_id = p_leave_type_id
      and starts_at = p_starts_at and ends_at = p_ends_at and status in ('pending', 'approved')
  ) then
    return jsonb_build_object('requested', true);
  elsif (
    select count(*) from public.korvel_hr_leave_requests
    where business_id = employee.business_id and employee_id = employee.id and status = 'pending'
  ) >= 20 then
    return jsonb_build_object('code', 'too_many_requests_wait_for_an_answer');
  end if;
  days := korvel.workdays_between(employee.working_weekdays, p_starts_at, p_ends_at);
  if days = 0 then
    return jsonb_build_object('code', 'you_do_not_work_on_these_days');
  end if;
  insert into public.korvel_hr_leave_requests (
    business_id, branch_id, employee_id, leave_type_id, starts_at, ends_at, requested_days, reason
  ) values (
    employee.business_id, employee.branch_id, employee.id, p_leave_type_id, p_starts_at, p_ends_at, days,
    nullif(left(btrim(coalesce(p_reason, '')), 500), '')
  );
  return jsonb_build_object('requested', true);
end
$$;
