import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { CodeScannerModal } from '@/apps/korvel/components/devices/CodeScannerModal';
import { EmployeeBadge } from '@/apps/korvel/components/employees/EmployeeBadge';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { AttendanceDay, ClockAction } from '@/apps/korvel/offline/attendance/records';
import type { Employee } from '@/apps/korvel/offline/employees/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { openBreakOf } from '@/apps/korvel/services/attendance/attendanceRules';
import { attendanceService } from '@/apps/korvel/services/attendance/attendanceService';
import { measureClock } from '@/apps/korvel/services/attendance/businessClock';
import { cashierViewModeService } from '@/apps/korvel/services/employees/cashierViewModeService';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/dialogs';
import { fillText } from '@/platform/filledText';
import { readsCodes } from '@/platform/readsCodes';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { KitTabs } from '@/ui/kit/KitTabs';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { clockText } from './attendanceTexts';
import { ClockDialog } from './ClockDialog';

const DONE: Readonly<Record<ClockAction, string>> = {
  checked_in: '{name} clocked in at {time}.',
  checked_out: '{name} clocked out at {time}.',
  break_started: '{name} started a break at {time}.',
  break_ended: '{name} ended the break at {time}.',
};

const SCANS: ReadonlyArray<{ text: string; action: ClockAction | undefined }> = [
  { text: 'In / Out', action: undefined },
  { text: 'Start break', action: 'break_started' },
  { text: 'End break', action: 'break_ended' },
];

function doneText(day: AttendanceDay, action: ClockAction): string {
  const last = day.breaks.at(-1);
  const times = {
    checked_in: day.timeIn,
    checked_out: day.timeOut,
    break_started: last?.startTime,
    break_ended: last?.endTime,
  };
  return fillText(DONE[action], { name: day.employeeName, time: clockText(times[action]) });
}

function stateOf(day: AttendanceDay | undefined) {
  if (!day?.timeIn) return <KitStatusChip label="Not in" />;
  if (day.timeOut) return <KitStatusChip label="Went home" tone="info" />;
  return openBreakOf(day) ? (
    <KitStatusChip label="On break" tone="warning" />
  ) : (
    <KitStatusChip label="Working" tone="success" />
  );
}

/** Where everybody clocks in and out: their name and their PIN, or their ID. */
export function TimeClock({ branch }: { branch: BranchScope }) {
  const session = useVerifiedKorvelSession();
  const isCounter = cashierViewModeService.isActiveSync();
  const mayManage = useCan('attendance.manage') && !isCounter;
  const [chosen, setChosen] = useState<Employee>();
  const [isScanning, setScanning] = useState(false);
  const [code, setCode] = useState('');
  const [way, setWay] = useState('In / Out');
  const [message, setMessage] = useState('');
  const { action: running, act } = useAction<'scan'>();
  useEffect(() => {
    void measureClock();
  }, []);

  const { value } = useLoaded({
    of: branch,
    domains: ['attendance', 'employees'],
    async load() {
      const all = await employeeService.listEmployees(branch.businessId, branch.branchId);
      const people = all.filter(({ attendanceEnabled }) => attendanceEnabled !== false);
      return { people, days: await attendanceService.listCurrent(branch, people) };
    },
  });

  const scan = (text: string) =>
    act('scan', async () => {
      if (!text.trim()) return;
      try {
        const wanted = SCANS.find((other) => other.text === way)?.action;
        const day = await attendanceService.clockWithId(branch, text, wanted);
        const last = day.history.filter(({ action }) => action !== 'edited').at(-1)?.action as ClockAction;
        setMessage(doneText(day, last));
        setCode('');
        setWay('In / Out');
      } catch (error) {
        await notify('Attendance scan not saved', classifyUserFacingError(error).message);
      }
    });

  const isOwn = ({ id, userAccountId }: Employee) =>
    !isCounter && (id === session?.userId || userAccountId === session?.userId);
  return (
    <>
      {message ? (
        <View aria-live="polite" style={styles.message}>
          <AppText translate={false} style={styles.done}>
            {message}
          </AppText>
        </View>
      ) : null}
      <KitSectionCard title="Who is here">
        {value && value.people.length === 0 ? (
          <KitEmptyState
            title="Nobody works here yet."
            subtitle="Add your staff under Payroll: a name is enough."
          />
        ) : null}
        <View style={styles.people}>
          {value?.people.map((employee) => {
            const day = value.days.get(employee.id);
            return (
              <Tappable
                key={employee.id}
                onPress={() => setChosen(employee)}
                style={styles.person}
                hoveredStyle={styles.hovered}
              >
                <EmployeeBadge
                  employee={employee}
                  below={
                    day?.timeIn ? (
                      <AppText translate={false} muted variant="caption">
                        {[clockText(day.timeIn), day.timeOut && clockText(day.timeOut)]
                          .filter(Boolean)
                          .join(' – ')}
                      </AppText>
                    ) : undefined
                  }
                >
                  {stateOf(day)}
                </EmployeeBadge>
              </Tappable>
            );
          })}
        </View>
      </KitSectionCard>
      <KitSectionCard title="With an employee ID">
        <View style={styles.scan}>
          <KitTabs
            connectToNext={false}
            tabs={SCANS.map(({ text }) => text)}
            active={way}
            onChange={setWay}
          />
          <View style={styles.line}>
            <View style={styles.grow}>
              <TextField
                aria-label="Employee ID"
                placeholder="Scan or type the ID"
                value={code}
                onChangeText={setCode}
                onSubmitEditing={() => scan(code)}
                autoCapitalize="characters"
              />
            </View>
            <KitButton label="OK" busy={running !== null} onPress={() => scan(code)} />
          </View>
          {readsCodes() ? (
            <KitButton label="Scan with the camera" tone="secondary" onPress={() => setScanning(true)} />
          ) : null}
        </View>
      </KitSectionCard>
      {isScanning ? (
        <CodeScannerModal
          onClose={() => setScanning(false)}
          onCode={(text) => {
            setScanning(false);
            void scan(text);
          }}
        />
      ) : null}
      {chosen ? (
        <ClockDialog
          key={chosen.id}
          branch={branch}
          employee={chosen}
          day={value?.days.get(chosen.id)}
          needsPin={!mayManage && !isOwn(chosen)}
          onClose={() => setChosen(undefined)}
          onClocked={(day, action) => {
            setChosen(undefined);
            setMessage(doneText(day, action));
          }}
        />
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  message: { padding: spacing.md, borderRadius: radii.md, backgroundColor: colors.accentSoft },
  done: { fontWeight: fontWeight.semibold },
  people: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  person: {
    flexGrow: 1,
    flexBasis: 280,
    padding: spacing.md,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: colors.border,
  },
  hovered: { backgroundColor: colors.accentSofter },
  scan: { gap: spacing.md },
  line: { flexDirection: 'row', gap: spacing.sm },
  grow: { flex: 1, minWidth: 0 },
});
