import ChevronLeft from 'lucide-react-native/icons/chevron-left';
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { AttendanceDay, AttendanceStatus } from '@/apps/korvel/offline/attendance/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { attendanceService } from '@/apps/korvel/services/attendance/attendanceService';
import {
  addDays,
  dayCell,
  type SheetRow,
  sheetHtml,
  sheetOf,
  shortDayText,
  weekOf,
} from '@/apps/korvel/services/attendance/weekSheet';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { exportHtmlPdf, exportRowsCsv } from '@/apps/korvel/services/printing/tableExports';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/businessDate';
import { notify } from '@/platform/dialogs';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { KitTabs } from '@/ui/kit/KitTabs';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { ATTENDANCE_STATUS_META, hoursText } from './attendanceTexts';
import { EmployeeHours } from './EmployeeHours';

const monthName = new Intl.DateTimeFormat('en-PH', { month: 'long', year: 'numeric', timeZone: 'UTC' });
const firstOfMonth = (date: string) => `${date.slice(0, 7)}-01`;

function datesOf(span: string, day: string): string[] {
  const start = span === 'Week' ? weekOf(day) : firstOfMonth(day);
  const dates = Array.from({ length: span === 'Week' ? 7 : 31 }, (_, index) => addDays(start, index));
  return span === 'Week' ? dates : dates.filter((date) => date.startsWith(day.slice(0, 7)));
}

const count = ({ days }: SheetRow, ...statuses: AttendanceStatus[]) =>
  [...days.values()].filter(({ status }) => statuses.includes(status)).length;

/** The hours of everybody, for a week or a month. */
export function HoursSheet({ branch }: { branch: BranchScope }) {
  const say = useVisibleText();
  const [span, setSpan] = useState('Week');
  const [day, setDay] = useState(() => philippineBusinessDate());
  const [shown, setShown] = useState<string>();
  const { action, act } = useAction<'csv' | 'pdf'>();
  const dates = datesOf(span, day);
  const [from = day, to = day] = [dates[0], dates.at(-1)];
  const title =
    span === 'Week' ? `${shortDayText(from)} – ${shortDayText(to)}` : monthName.format(new Date(from));
  const labelOf = (status: AttendanceStatus) => say(ATTENDANCE_STATUS_META[status].label);

  const found = useLoaded<readonly SheetRow[]>({
    of: branch,
    by: [from, to],
    domains: ['attendance', 'employees'],
    async load() {
      const [days, people] = await Promise.all([
        attendanceService.listByRange(branch, from, to),
        employeeService.listEmployees(branch.businessId, branch.branchId),
      ]);
      return sheetOf(
        days,
        people.filter(({ attendanceEnabled }) => attendanceEnabled !== false),
      );
    },
  });

  const name: RecordColumn<SheetRow> = { title: 'Name', value: ({ employeeName }) => employeeName, share: 2 };
  const worked: RecordColumn<SheetRow> = {
    title: 'Hours',
    value: (row) => hoursText(row.worked),
    isNumber: true,
  };
  const columns: ReadonlyArray<RecordColumn<SheetRow>> =
    span === 'Week'
      ? [
          name,
          ...dates.map((date) => ({
            title: shortDayText(date),
            value: (row: SheetRow) => dayCell(row.days.get(date), labelOf),
            share: 1.3,
          })),
          worked,
        ]
      : [
          name,
          {
            title: 'Days worked',
            value: (row) => count(row, 'present', 'late', 'half_day', 'overtime'),
            isNumber: true,
          },
          { title: 'Late', value: (row) => count(row, 'late'), isNumber: true },
          { title: 'Absent', value: (row) => count(row, 'absent'), isNumber: true },
          { title: 'On leave', value: (row) => count(row, 'paid_leave', 'unpaid_leave'), isNumber: true },
          worked,
        ];

  const exportSheet = (format: 'csv' | 'pdf') =>
    act(format, async () => {
      const rows = (found.value ?? []).map((row) => columns.map(({ value }) => String(value(row) ?? '')));
      const headers = columns.map((column) => say(column.title));
      const fileName = `attendance-${from}`;
      try {
        if (format === 'csv') await exportRowsCsv(fileName, headers, rows);
        else
          await exportHtmlPdf(
            fileName,
            sheetHtml({ title: `${say('Attendance')} · ${title}`, headers, rows }),
          );
      } catch (error) {
        await notify('The sheet was not exported', classifyUserFacingError(error).message);
      }
    });

  const move = (steps: number) =>
    setDay(span === 'Week' ? addDays(from, steps * 7) : steps > 0 ? addDays(to, 1) : addDays(from, -1));
  return (
    <>
      <RecordList
        found={found}
        columns={columns}
        card={(row) => <PersonCard row={row} dates={dates} />}
        onOpen={({ id }) => setShown(id)}
        empty={{ title: 'Nobody works here yet.' }}
        header={
          <View style={styles.head}>
            <KitTabs connectToNext={false} tabs={['Week', 'Month']} active={span} onChange={setSpan} />
            <View style={styles.line}>
              <Tappable aria-label="Earlier" onPress={() => move(-1)} style={styles.arrow}>
                <ChevronLeft size={20} color={colors.text} />
              </Tappable>
              <AppText translate={false} style={styles.title}>
                {title}
              </AppText>
              <Tappable aria-label="Later" onPress={() => move(1)} style={styles.arrow}>
                <ChevronRight size={20} color={colors.text} />
              </Tappable>
            </View>
            <View style={styles.line}>
              <KitButton
                compact
                tone="secondary"
                label="Print or PDF"
                busy={action === 'pdf'}
                onPress={() => exportSheet('pdf')}
              />
              <KitButton
                compact
                tone="secondary"
                label="CSV"
                busy={action === 'csv'}
                onPress={() => exportSheet('csv')}
              />
            </View>
          </View>
        }
      />
      {shown ? (
        <EmployeeHours
          branch={branch}
          employeeId={shown}
          dates={dates}
          row={found.value?.find(({ id }) => id === shown)}
          onClose={() => setShown(undefined)}
        />
      ) : null}
    </>
  );
}

/** A dot a day: thirty people are read on a phone at a glance. */
function PersonCard({ row, dates }: { row: SheetRow; dates: readonly string[] }) {
  return (
    <View style={styles.card}>
      <View style={styles.line}>
        <AppText translate={false} numberOfLines={1} style={styles.name}>
          {row.employeeName}
        </AppText>
        <AppText translate={false} muted>
          {hoursText(row.worked)}
        </AppText>
      </View>
      <View aria-hidden style={styles.dots}>
        {dates.map((date) => (
          <View key={date} style={[styles.dot, dotOf(row.days.get(date))]} />
        ))}
      </View>
    </View>
  );
}

const dotOf = (day: AttendanceDay | undefined) =>
  day && {
    backgroundColor: ATTENDANCE_STATUS_META[day.status].color,
    opacity: day.review.length > 0 ? 0.5 : 1,
  };

const styles = StyleSheet.create({
  head: { gap: spacing.sm },
  line: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  arrow: { padding: spacing.sm, borderRadius: radii.md, backgroundColor: colors.surface },
  title: { flex: 1, textAlign: 'center', fontWeight: fontWeight.semibold },
  card: { gap: spacing.xs, paddingVertical: spacing.sm },
  name: { flex: 1, minWidth: 0, fontWeight: fontWeight.semibold },
  dots: { flexDirection: 'row', gap: 3 },
  dot: { flex: 1, height: 8, maxWidth: 36, borderRadius: 4, backgroundColor: colors.borderStrong },
});
