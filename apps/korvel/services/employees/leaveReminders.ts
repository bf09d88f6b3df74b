/*
 * Turns unanswered leave requests into notices that are also tasks. The query narrows them by
 * business and age, the filter after it by status and branch, and the names are fetched only for
 * those that remain.
 */
import { leaveRequests } from '@/apps/korvel/offline/employees/hrRecords';
import { personnelAccess } from '@/apps/korvel/offline/employees/personnelAccess';
import { staffRecords } from '@/apps/korvel/offline/employees/staffRecords';
import { type NoticeSource, stableId, tellsSince } from '@/apps/korvel/offline/notifications/notice';
import { dayText } from '@/platform/values/businessDate';
import { fillText, joined } from '@/platform/values/filledText';

/**
 * A request older than this is no longer told of, even if it is still pending.
 */
const ASKED_WITHIN_DAYS = 365;

/** Somebody asks for days off, and nobody has answered yet. */
export const leaveReminders: NoticeSource = {
  // Why somebody is away is known to those who read their records: others who watch the branch are not told.
  for: personnelAccess.read,
  domains: ['employees'],
  async list(branch) {
    const asked = await leaveRequests.find(
      { businessId: branch.businessId },
      { where: 'created_at >= ?', params: [tellsSince(ASKED_WITHIN_DAYS)], order: 'created_at DESC' },
    );
    // A request without a branch is shown in whichever branch of the business is asked for.
    const waiting = asked.filter(
      ({ status, branchId }) => status === 'pending' && (!branchId || branchId === branch.branchId),
    );
    const people = await staffRecords.getMany(
      { businessId: branch.businessId },
      waiting.map(({ employeeId }) => employeeId),
    );
    // An employee who was not found has no entry here; their request is told all the same.
    const names = new Map(people.map(({ id, fullName }) => [id, fullName]));
    // Leave that starts and ends on the same date is told as one day, other leave as a range.
    return waiting.map(({ id, employeeId, fromDate, toDate, reason, createdAt }) => ({
      id: stableId('leave-request', id),
      category: 'employees',
      priority: 'warning',
      title: 'Leave request',
      message: joined(
        names.get(employeeId),
        fromDate === toDate
          ? dayText(fromDate)
          : fillText('{from} to {to}', { from: dayText(fromDate), to: dayText(toDate) }),
        reason,
      ),
      relatedRoute: '/korvel/employees?show=leave',
      relatedEntityId: employeeId,
      createdAt,
      details: { module: 'Employees' },
      isTask: true,
    }));
  },
};
