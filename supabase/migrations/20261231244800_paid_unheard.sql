-- Whoever voids a pay has the money back that they knew of. What another device had paid meanwhile is still with the employee: its
-- payslip stands on their page, and its money among the wages.

create function korvel.is_with_employee(p_steps jsonb, p_payment jsonb) returns boolean
language sql immutable set search_path = '' as $$
  select not exists (
    select from jsonb_array_elements(p_steps) void
    where void ->> 'kind' = 'cancelled' and case
      when void ? 'returned' then void -> 'returned' ? (p_payment ->> 'id')
      -- Earlier versions of the app do not say which payments came back: all before it.
      else (void ->> 'seq')::numeric > (p_payment ->> 'seq')::numeric
    end
  )
$$;

create or replace function korvel.paid_steps(p_business_id uuid, p_employee_id uuid) returns table (pay jsonb, step jsonb)
language sql stable security definer set search_path = '' as $$
  select pay.record, last_paid.step
  from public.korvel_payroll_records pay
  cross join lateral (
    select step from jsonb_array_elements(pay.record -> 'steps') step
    where step ->> 'kind' = 'paid' and korvel.is_with_employee(pay.record -> 'steps', step)
    order by (step ->> 'revision')::numeric desc, (step ->> 'seq')::numeric desc, step ->> 'id' collate "C" desc limit 1
  ) last_paid
  where pay.business_id = p_business_id and pay.record ->> 'employeeId' = p_employee_id::text
$$;

create or replace function korvel.additions_of_pay(pay public.korvel_payroll_records) returns setof korvel.addition
language sql stable set search_path = '' as $$
  select korvel.business_day((step ->> 'at')::timestamptz), 'wages', 1, (step ->> 'amount')::numeric, 0, 0
  from jsonb_array_elements(case jsonb_typeof(pay.record -> 'steps') when 'array' then pay.record -> 'steps' else '[]' end) step
  where step ->> 'kind' = 'paid' and korvel.is_with_employee(pay.record -> 'steps', step)
$$;
