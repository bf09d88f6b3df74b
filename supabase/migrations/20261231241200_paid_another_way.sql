-- What a customer had paid by phone, and the till took for cash, is not missing: nobody's pay is charged for it.

create or replace function korvel.owe_shortage() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  told constant jsonb := jsonb_build_object(
    'from', new.business_date, 'remittanceId', new.id, 'createdAt', new.record -> 'approvedAt',
    'createdBy', new.record -> 'approvedBy'
  );
  item jsonb;
begin
  for item in select value from jsonb_array_elements(coalesce(new.record -> 'varianceItems', '[]')) loop
    if item ->> 'type' = 'employee_cash_advance' and item ->> 'postingStatus' = 'posted' then
      perform korvel.owe(
        korvel.uuid_or_null(item ->> 'linkedLedgerId'), new.business_id, new.branch_id,
        korvel.uuid_or_null(item #>> '{details,employeeId}'), (item ->> 'amount')::numeric,
        told - 'remittanceId' || jsonb_strip_nulls(jsonb_build_object('label', item -> 'title', 'notes', item -> 'notes'))
      );
    end if;
  end loop;
  if new.record ->> 'reviewDecision' = 'approve_payroll_deduction' then
    perform korvel.owe(
      korvel.uuid_or_null(new.record ->> 'payrollDeductionScheduleId'), new.business_id, new.branch_id,
      korvel.uuid_or_null(new.record ->> 'payrollDeductionEmployeeId'),
      -- What is charged to others, was a cost or came in another way is nobody's debt as well.
      greatest(0, -(new.record ->> 'difference')::numeric - (
        select coalesce(sum(abs((value ->> 'amount')::numeric)), 0)
        from jsonb_array_elements(coalesce(new.record -> 'varianceItems', '[]'))
        where value ->> 'type' <> 'unresolved_shortage'
      )),
      told || jsonb_build_object('label', 'Remittance shortage · ' || new.business_date)
    );
  end if;
  return null;
end
$$;
