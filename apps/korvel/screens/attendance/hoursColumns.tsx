import { StyleSheet, View } from 'react-native';
import {
  ATTENDANCE_STATUS_META,
  accentOf,
  clockedText,
  hoursText,
  workedText,
} from '@/apps/korvel/components/attendance/attendanceTexts';
import { EmployeeBadge } from '@/apps/korvel/components/employees/EmployeeBadge';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import type { AttendanceDay, AttendanceStatus } from '@/apps/korvel/offline/attendance/types';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { remarksOf } from '@/apps/korvel/services/attendance/attendanceExport';
import { workedMinutes } from '@/apps/korvel/services/attendance/attendanceRules';
import { statusOn } from '@/apps/korvel/services/attendance/dayStanding';
import type { SheetRow } from '@/apps/korvel/services/attendance/weekSheet';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { shortDayText, weekdayIn } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, spacing } from '@/ui/tokens';

export interface HoursRow extends SheetRow {
  /** Absent for somebody who was deleted: their hours stay. */
  employee: Employee | undefined;
}

type Say = (text: string) => string;

export const notesOf = (day: AttendanceDay | undefined, say: Say): string =>
  day ? remarksOf(day, { say, labelOf: (status) => say(ATTENDANCE_STATUS_META[status].label) }) : '';

type Columns = ReadonlyArray<RecordColumn<HoursRow>>;

const statusOf = ({ employee, days }: HoursRow, date: string): AttendanceStatus | undefined =>
  employee ? statusOn(employee, date, days.get(date), philippineBusinessDate()) : days.get(date)?.status;

export const StatusChip = ({ status }: { status: AttendanceStatus | undefined }) =>
  status ? <KitStatusChip {...ATTENDANCE_STATUS_META[status]} /> : null;

/** Marks hours that somebody should look at before they are paid. */
const Doubts = ({ days }: { days: Iterable<AttendanceDay | undefined> }) =>
  [...days].some((day) => day && day.review.length > 0) ? (
    <KitStatusChip label="Please check" tone="warning" />
  ) : null;

const name: RecordColumn<HoursRow> = {
  title: 'Name',
  value: ({ employeeName }) => employeeName,
  draw: ({ employeeName, days }) => (
    <View style={styles.named}>
      <AppText translate={false}>{employeeName}</AppText>
      <Doubts days={days.values()} />
    </View>
  ),
  share: 2,
};
const worked: RecordColumn<HoursRow> = {
  title: 'Hours',
  value: (row) => hoursText(row.worked),
  isNumber: true,
};

const badgeOf = ({ employee, employeeName }: HoursRow) =>
  employee ?? { fullName: employeeName, role: 'cashier' as const };

/** Everything that is known of one day. */
export const dayColumns = (date: string, say: Say): Columns => [
  { ...name, title: 'Employee', draw: (row) => <EmployeeBadge employee={badgeOf(row)} />, share: 2.4 },
  { title: 'Position', value: ({ employee }) => employee?.position || '—', share: 1.2 },
  { title: 'Time in', value: ({ days }) => clockedText(days.get(date)?.timeIn) },
  { title: 'Time out', value: ({ days }) => clockedText(days.get(date)?.timeOut) },
  {
    title: 'Worked',
    value: ({ days }) => {
      const day = days.get(date);
      return day ? workedText(day) : '—';
    },
  },
  {
    title: 'Status',
    value: (row) => statusOf(row, date),
    draw: (row) => <StatusChip status={statusOf(row, date)} />,
    share: 1.2,
  },
  { title: 'Notes', value: ({ days }) => notesOf(days.get(date), say) || '—', share: 1.5 },
];

export const weekColumns = (dates: readonly string[]): Columns => [
  name,
  ...dates.map((date) => ({
    title: shortDayText(date),
    value: (row: HoursRow) => row.days.get(date)?.timeIn,
    draw: (row: HoursRow) => <DayCell day={row.days.get(date)} status={statusOf(row, date)} />,
    share: 1.2,
  })),
  worked,
];

/** When somebody came and went; else why there is nothing. */
function DayCell({ day, status }: { day: AttendanceDay | undefined; status: AttendanceStatus | undefined }) {
  if (!status) return <View />;
  const { color } = accentOf(status);
  if (!day?.timeIn) {
    return (
      <AppText numberOfLines={1} style={[styles.time, { color }]}>
        {ATTENDANCE_STATUS_META[status].label}
      </AppText>
    );
  }
  return (
    <View>
      <AppText translate={false} style={[styles.time, status === 'late' && { color }]}>
        {clockedText(day.timeIn)}
      </AppText>
      <AppText translate={false} muted style={styles.time}>
        {day.timeOut ? clockedText(day.timeOut) : '…'}
      </AppText>
    </View>
  );
}

function countsOf(row: HoursRow, dates: readonly string[]) {
  const statuses = dates.map((date) => statusOf(row, date));
  const count = (...wanted: AttendanceStatus[]) =>
    statuses.filter((status) => status && wanted.includes(status)).length;
  return {
    worked: count('present', 'late', 'half_day', 'overtime'),
    late: count('late'),
    absent: count('absent'),
    onLeave: count('paid_leave', 'unpaid_leave'),
  };
}

export const monthColumns = (dates: readonly string[]): Columns => [
  name,
  { title: 'Days worked', value: (row) => countsOf(row, dates).worked, isNumber: true },
  { title: 'Late', value: (row) => countsOf(row, dates).late, isNumber: true },
  { title: 'Absent', value: (row) => countsOf(row, dates).absent, isNumber: true },
  { title: 'On leave', value: (row) => countsOf(row, dates).onLeave, isNumber: true },
  worked,
];

export function DayCard({ row, date }: { row: HoursRow; date: string }) {
  const day = row.days.get(date);
  const notes = notesOf(day, useVisibleText());
  const times = day?.timeIn && [clockedText(day.timeIn), day.timeOut && clockedText(day.timeOut)];
  return (
    <View style={styles.card}>
      <EmployeeBadge
        employee={badgeOf(row)}
        below={
          times ? (
            <AppText translate={false} muted variant="caption">
              {[times.filter(Boolean).join(' – '), day.timeOut && workedText(day)]
                .filter(Boolean)
                .join(' · ')}
            </AppText>
          ) : undefined
        }
      >
        <StatusChip status={statusOf(row, date)} />
        <Doubts days={[day]} />
      </EmployeeBadge>
      {notes ? (
        <AppText translate={false} muted variant="caption" numberOfLines={2}>
          {notes}
        </AppText>
      ) : null}
    </View>
  );
}

/** A sign a day, and in words what is to be asked about: thirty people are read on a phone at a glance. */
export function PersonCard({ row, dates }: { row: HoursRow; dates: readonly string[] }) {
  const say = useVisibleText();
  const { worked: days, late, absent, onLeave } = countsOf(row, dates);
  const isWeek = dates.length <= 7;
  const sums = [
    fillText('{count} days worked', { count: days }),
    late > 0 && fillText('{count} late', { count: late }),
    absent > 0 && fillText('{count} absent', { count: absent }),
    onLeave > 0 && fillText('{count} on leave', { count: onLeave }),
  ];
  return (
    <View style={styles.card}>
      <View style={atoms.line}>
        <AppText translate={false} numberOfLines={1} style={styles.name}>
          {row.employeeName}
        </AppText>
        <Doubts days={row.days.values()} />
        <AppText translate={false} style={styles.hours}>
          {hoursText(row.worked)}
        </AppText>
      </View>
      <View style={styles.dots}>
        {dates.map((date) => {
          const day = row.days.get(date);
          const status = statusOf(row, date);
          const accent = status && accentOf(status);
          return isWeek ? (
            <View key={date} style={[styles.box, accent && { backgroundColor: accent.soft }]}>
              <AppText translate={false} style={[styles.weekday, accent && { color: accent.color }]}>
                {weekdayIn(say, date)}
              </AppText>
              <AppText translate={false} style={[styles.boxHours, accent && { color: accent.color }]}>
                {day?.timeOut
                  ? (workedMinutes(day) / 60).toFixed(1).replace('.0', '')
                  : day?.timeIn
                    ? '…'
                    : '–'}
              </AppText>
            </View>
          ) : (
            <View key={date} aria-hidden style={[styles.dot, accent && { backgroundColor: accent.color }]} />
          );
        })}
      </View>
      {isWeek ? null : (
        <AppText translate={false} muted variant="caption">
          {sums
            .filter((text) => text !== false)
            .map(say)
            .join(' · ')}
        </AppText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  named: { alignItems: 'flex-start', gap: spacing.xs },
  card: { gap: spacing.xs, paddingVertical: spacing.sm },
  name: { flex: 1, minWidth: 0, fontWeight: fontWeight.semibold },
  hours: { fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
  dots: { flexDirection: 'row', gap: 3 },
  dot: { flex: 1, height: 8, borderRadius: 4, backgroundColor: colors.borderStrong },
  box: {
    flex: 1,
    alignItems: 'center',
    paddingVertical: 3,
    borderRadius: 6,
    backgroundColor: colors.surfaceSubtle,
  },
  weekday: { fontSize: 11, lineHeight: 13, color: colors.textMuted },
  boxHours: { fontSize: 13, lineHeight: 17, fontWeight: fontWeight.semibold, color: colors.textMuted },
  time: { fontSize: 12, lineHeight: 16 },
});
