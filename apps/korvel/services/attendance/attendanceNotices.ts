import type { AttendanceDay } from '@/apps/korvel/offline/attendance/types';
import {
  DAYS_TOLD,
  inBursts,
  type Notice,
  type NoticeSource,
  stableId,
} from '@/apps/korvel/offline/notifications/notice';
import { businessDateIn, dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText, joined } from '@/platform/values/filledText';
import { STATUS_LABELS } from './attendanceRules';
import { attendanceService } from './attendanceService';

const MOST = 60;

function noticeOf(day: AttendanceDay): Notice {
  const { id, employeeName, date, status, timeIn = '--:--', timeOut = '--:--', history } = day;
  const last = history.at(-1);
  const isAmiss = status === 'absent' || status === 'late';
  return {
    id: stableId('attendance', id, last?.createdAt),
    category: 'employees',
    priority: isAmiss ? 'warning' : 'info',
    title: 'Attendance updated',
    message: joined(employeeName, dayText(date), STATUS_LABELS[status]),
    relatedRoute: '/korvel/attendance',
    relatedEntityId: id,
    createdAt: last?.createdAt ?? '',
    details: {
      user: last?.actorName ?? employeeName,
      module: 'Attendance',
      newValue: joined(STATUS_LABELS[status], fillText('{from} to {to}', { from: timeIn, to: timeOut })),
    },
    subject: employeeName,
  };
}

export const attendanceNotices: NoticeSource = {
  for: ['attendance.manage', 'attendance.edit'],
  domains: ['attendance'],
  async list(branch) {
    const days = await attendanceService.listByRange(
      branch,
      businessDateIn(1 - DAYS_TOLD),
      philippineBusinessDate(),
    );
    return inBursts(days.slice(0, MOST).map(noticeOf), (_, several) => {
      // A week that is marked for somebody is one person's.
      const count = new Set(several.map(({ subject }) => subject)).size;
      if (count === 1) return 'Attendance updated';
      return several[0]?.priority === 'warning'
        ? fillText('{count} people were late or absent', { count })
        : fillText('Attendance updated: {count} people', { count });
    });
  },
};
