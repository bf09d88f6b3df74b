-- Employees see on their own page what they were paid, what was taken off, and what they still owe of a loan.

-- The last payment of each pay, unless it was voided since. A revision that was not released yet changes nothing.
create function korvel.paid_steps(p_business_id uuid, p_employee_id uuid) returns table (pay jsonb, step jsonb)
language sql stable security definer set search_path = '' as $$
  select pay.record, last_paid.step
  from public.korvel_payroll_records pay
  cross join lateral (
    select step, (step ->> 'seq')::numeric as seq from jsonb_array_elements(pay.record -> 'steps') step
    where step ->> 'kind' = 'paid'
    order by (step ->> 'revision')::numeric desc, (step ->> 'seq')::numeric desc, step ->> 'id' collate "C" desc limit 1
  ) last_paid
  where pay.business_id = p_business_id and pay.record ->> 'employeeId' = p_employee_id::text and not exists (
    select from jsonb_array_elements(pay.record -> 'steps') later
    where later ->> 'kind' = 'cancelled' and (later ->> 'seq')::numeric > last_paid.seq
  )
$$;

-- Of a year.
create function korvel.own_payslips(p_business_id uuid, p_employee_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'id', step -> 'id', 'from', pay -> 'from', 'to', pay -> 'to', 'paid_at', step -> 'at',
    'earnings', step #> '{payslip,earnings}', 'deductions', step #> '{payslip,deductions}', 'net', step #> '{payslip,net}',
    'lines', (
      select jsonb_agg(jsonb_build_object(
        'label', line -> 'label', 'date', line -> 'date', 'amount', line -> 'amount',
        'is_deduction', line ->> 'type' = 'deduction'
      ) order by place)
      from jsonb_array_elements(step #> '{payslip,lines}') with ordinality lines (line, place)
      where line ->> 'isLeftOut' is distinct from 'true'
    )
  ) order by pay ->> 'to' desc), '[]')
  from korvel.paid_steps(p_business_id, p_employee_id)
  where pay ->> 'to' > (current_date - 366)::text
$$;

create function korvel.loan_balance(p_business_id uuid, p_employee_id uuid) returns numeric
language sql stable security definer set search_path = '' as $$
  with loans as (
    select id, (record ->> 'total')::numeric as total from public.korvel_payroll_charges
    where business_id = p_business_id and record ->> 'employeeId' = p_employee_id::text and record ->> 'category' = 'loan'
  ), given_back as (
    select 'charge:' || (record ->> 'chargeId') as place, (record ->> 'amount')::numeric as amount
    from public.korvel_payroll_repayments
    where business_id = p_business_id and record ->> 'employeeId' = p_employee_id::text
    union all
    select line ->> 'place', case line ->> 'type' when 'deduction' then 1 else -1 end * (line ->> 'amount')::numeric
    from korvel.paid_steps(p_business_id, p_employee_id), jsonb_array_elements(step #> '{payslip,lines}') line
    where line ->> 'isLeftOut' is distinct from 'true'
  )
  select coalesce(sum(greatest(0, total - (
    select coalesce(sum(amount), 0) from given_back where place = 'charge:' || loans.id
  ))), 0)
  from loans
$$;
create or replace function public.korvel_employee_portal_unlock(p_public_token text, p_pin text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  employee public.korvel_employees;
  papers jsonb;
  refusal text;
begin
  select * into employee from korvel.employee_of_pass(p_public_token);
  if employee.id is null then
    return jsonb_build_object('code', 'employee_pass_unavailable');
  end if;
  refusal := korvel.portal_refusal(employee, p_pin);
  if refusal is not null then
    return jsonb_build_object('code', refusal);
  end if;
  select record into papers from public.korvel_personnel_files where business_id = employee.business_id and id = employee.id;
  return jsonb_build_object(
    'identity', jsonb_strip_nulls(jsonb_build_object(
      'full_name', employee.full_name, 'phone', employee.phone, 'email', employee.email,
      'address', papers ->> 'address', 'birthday', papers ->> 'birthday',
      'emergency_contact_name', papers ->> 'emergencyContactName',
      'emergency_contact_phone', papers ->> 'emergencyContactPhone'
    )),
    'attendance', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'date', attendance_date, 'status', status, 'time_in', korvel.clock_time(time_in),
        'time_out', korvel.clock_time(time_out)
      ) order by attendance_date desc), '[]')
      from public.korvel_attendance_records
      where business_id = employee.business_id and employee_id = employee.id and attendance_date > current_date - 31
    ),
    'payslips', case when papers ->> 'payslipVisible' is distinct from 'false'
      then korvel.own_payslips(employee.business_id, employee.id) else '[]' end,
    'loan_balance', korvel.loan_balance(employee.business_id, employee.id),
    'leave_types', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'name', name, 'paid', paid, 'allowance_days', allowance_days
      ) order by name), '[]')
      from public.korvel_hr_leave_types
      where business_id = employee.business_id and active and (branch_id is null or branch_id = employee.branch_id)
    ),
    'leave_requests', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', request.id, 'leave_type_name', type.name, 'from_date', starts_at, 'to_date', ends_at,
        'days', requested_days, 'reason', reason, 'status', request.status, 'created_at', request.created_at
      ) order by request.created_at desc), '[]')
      from public.korvel_hr_leave_requests request
      left join public.korvel_hr_leave_types type on type.business_id = request.business_id and type.id = request.leave_type_id
      where request.business_id = employee.business_id and request.employee_id = employee.id
    )
  );
end
$$;
