import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import { useCashierViewMode } from '@/apps/korvel/components/employees/useCashierViewMode';
import { TeamShell } from '@/apps/korvel/components/payroll/TeamShell';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { MemberVisits } from '@/apps/korvel/screens/fitness/MemberVisits';
import { pageColumn } from '@/ui/pageColumn';
import { spacing } from '@/ui/tokens';
import { HoursSheet } from './HoursSheet';
import { LocationRule } from './LocationRule';
import { TimeClock } from './TimeClock';

const VIEWS = [
  { key: 'clock', label: 'Time clock' },
  { key: 'hours', label: 'Hours' },
  { key: 'members', label: 'Members' },
] as const;

/** The time clock of a branch, and the hours that it has counted. In a gym, its members' visits as well. */
export function AttendanceScreen() {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const { active: isCounter, actions } = useCashierViewMode();
  // Somebody at the counter clocks in, and reads nobody's hours.
  const mayRead = useCan('attendance.manage') && (!isCounter || actions.canEditAttendance);
  const mayEdit = useCan('attendance.edit');
  const mayMeetMembers = useCan('pos.use', 'customers.manage') && vertical.dailyWork === 'gym';
  const shown = { clock: true, hours: mayRead, members: mayMeetMembers };
  const views = VIEWS.filter(({ key }) => shown[key]);
  const [chosen, setView] = useState<(typeof VIEWS)[number]['key']>('clock');
  const view = shown[chosen] ? chosen : 'clock';
  return (
    <TeamShell active="attendance" subtitle="Who is here, and since when">
      {views.length > 1 ? (
        <View style={styles.views}>
          <View style={styles.choice}>
            <SegmentedChoice name="What is shown" choices={views} chosen={view} onChoose={setView} />
          </View>
        </View>
      ) : null}
      {view === 'hours' ? (
        <HoursSheet branch={branch} />
      ) : view === 'members' ? (
        <MemberVisits branch={branch} />
      ) : (
        <TimeClock branch={branch}>{mayEdit ? <LocationRule branch={branch} /> : null}</TimeClock>
      )}
    </TeamShell>
  );
}

const styles = StyleSheet.create({
  views: {
    ...pageColumn,
    paddingTop: spacing.sm,
  },
  choice: { width: '100%', maxWidth: 420 },
});
