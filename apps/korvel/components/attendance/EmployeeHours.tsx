import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { AttendanceDay } from '@/apps/korvel/offline/attendance/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type SheetRow, shortDayText } from '@/apps/korvel/services/attendance/weekSheet';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { philippineBusinessDate } from '@/platform/businessDate';
import { AppText } from '@/ui/AppText';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { Tappable } from '@/ui/Tappable';
import { colors, spacing } from '@/ui/tokens';
import { ATTENDANCE_STATUS_META, clockText, hoursText, workedText } from './attendanceTexts';
import { DayEditor } from './DayEditor';
import { ShiftEditor } from './ShiftEditor';

export interface EmployeeHoursProps {
  branch: BranchScope;
  employeeId: string;
  dates: readonly string[];
  row: SheetRow | undefined;
  onClose: () => void;
}

const hoursOf = (day: AttendanceDay | undefined) => {
  if (!day?.timeIn) return '—';
  return day.timeOut
    ? `${clockText(day.timeIn)} – ${clockText(day.timeOut)} · ${workedText(day)}`
    : clockText(day.timeIn);
};

/** The days of one employee, each to be corrected by who may. */
export function EmployeeHours({ branch, employeeId, dates, row, onClose }: EmployeeHoursProps) {
  const mayEdit = useCan('attendance.edit');
  const [date, setDate] = useState<string>();
  const [isShiftOpen, setShiftOpen] = useState(false);
  const { value: employee } = useLoaded({
    of: employeeId,
    domains: ['employees'],
    load: () => employeeService.getEmployee(employeeId),
  });
  const today = philippineBusinessDate();
  return (
    <>
      <KeyboardSafeFormModal
        visible
        title={row?.employeeName ?? 'Employee'}
        subtitle={row && hoursText(row.worked)}
        onClose={onClose}
        footer={
          mayEdit && employee ? (
            <KitButton
              label="Change shift"
              tone="secondary"
              onPress={() => setShiftOpen(true)}
              style={styles.grow}
            />
          ) : null
        }
      >
        <View>
          {dates
            .filter((other) => other <= today || row?.days.has(other))
            .map((other) => {
              const day = row?.days.get(other);
              const meta = day && ATTENDANCE_STATUS_META[day.status];
              return (
                <Tappable
                  key={other}
                  disabled={!mayEdit || !employee}
                  onPress={() => setDate(other)}
                  style={styles.day}
                >
                  <View style={styles.grow}>
                    <AppText translate={false}>{shortDayText(other)}</AppText>
                    <AppText translate={false} muted variant="caption">
                      {hoursOf(day)}
                    </AppText>
                    {day?.notes ? (
                      <AppText translate={false} muted variant="caption" numberOfLines={2}>
                        {day.notes}
                      </AppText>
                    ) : null}
                  </View>
                  {day && day.review.length > 0 ? (
                    <KitStatusChip label="Please check" tone="warning" />
                  ) : null}
                  {meta ? <KitStatusChip label={meta.label} color={meta.color} soft={meta.soft} /> : null}
                </Tappable>
              );
            })}
        </View>
      </KeyboardSafeFormModal>
      {date && employee ? (
        <DayEditor
          branch={branch}
          employee={employee}
          date={date}
          day={row?.days.get(date)}
          onClose={() => setDate(undefined)}
        />
      ) : null}
      {isShiftOpen && employee ? (
        <ShiftEditor branch={branch} employee={employee} onClose={() => setShiftOpen(false)} />
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  grow: { flex: 1, minWidth: 0 },
  day: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingVertical: spacing.sm,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
});
