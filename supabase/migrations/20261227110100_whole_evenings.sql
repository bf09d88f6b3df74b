-- Days on which somebody closed the shop after midnight stand in the sheet as half ones. What was approved stays as it was.
update public.korvel_attendance_records sheet set status = judged.status, updated_at = now()
from (
  select known.id, (korvel.attendance_day(known.branch_id, known.employee_id, known.attendance_date)).status
  from public.korvel_attendance_records known
  where known.status = 'half_day' and not known.approved_for_payroll
    and korvel.clock_time(known.time_out) < korvel.clock_time(known.time_in)
) judged
where sheet.id = judged.id and judged.status in ('present', 'late');
