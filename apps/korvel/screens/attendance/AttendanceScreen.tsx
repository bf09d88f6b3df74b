import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import { useCashierViewMode } from '@/apps/korvel/components/employees/useCashierViewMode';
import { TeamShell } from '@/apps/korvel/components/payroll/TeamShell';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { pageColumn } from '@/ui/pageColumn';
import { spacing } from '@/ui/tokens';
import { HoursSheet } from './HoursSheet';
import { LocationRule } from './LocationRule';
import { TimeClock } from './TimeClock';

const VIEWS = [
  { key: 'clock', label: 'Time clock' },
  { key: 'hours', label: 'Hours' },
] as const;

/** The time clock of a branch, and the hours that it has counted. */
export function AttendanceScreen() {
  const { businessId, branchId } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const { active: isCounter, actions } = useCashierViewMode();
  // Somebody at the counter clocks in, and reads nobody's hours.
  const mayRead = useCan('attendance.manage') && (!isCounter || actions.canEditAttendance);
  const mayEdit = useCan('attendance.edit');
  const [view, setView] = useState<(typeof VIEWS)[number]['key']>('clock');
  return (
    <TeamShell active="attendance" subtitle="Who is here, and since when">
      {mayRead ? (
        <View style={styles.views}>
          <View style={styles.choice}>
            <SegmentedChoice name="What is shown" choices={VIEWS} chosen={view} onChoose={setView} />
          </View>
        </View>
      ) : null}
      {mayRead && view === 'hours' ? (
        <HoursSheet branch={branch} />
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
