import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useCashierViewMode } from '@/apps/korvel/components/employees/useCashierViewMode';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { KitTabs } from '@/ui/kit/KitTabs';
import { sizing, spacing } from '@/ui/tokens';
import { HoursSheet } from './HoursSheet';
import { LocationRule } from './LocationRule';
import { TimeClock } from './TimeClock';

/** The time clock of a branch, and the hours that it has counted. */
export function AttendanceScreen({ role }: { role: KorvelRole }) {
  const { businessId, branchId } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const { active: isCounter, actions } = useCashierViewMode();
  // Whoever stands at the counter clocks in, and reads nobody's hours.
  const mayRead = useCan('attendance.manage') && (!isCounter || actions.canEditAttendance);
  const mayEdit = useCan('attendance.edit');
  const [tab, setTab] = useState('Time clock');
  return (
    <KorvelShell role={role} subtitle="Who is here, and since when" fillHeight showHeader>
      {mayRead ? (
        <View style={styles.tabs}>
          <KitTabs connectToNext={false} tabs={['Time clock', 'Hours']} active={tab} onChange={setTab} />
        </View>
      ) : null}
      {mayRead && tab === 'Hours' ? (
        <HoursSheet branch={branch} />
      ) : (
        <TimeClock branch={branch}>{mayEdit ? <LocationRule branch={branch} /> : null}</TimeClock>
      )}
    </KorvelShell>
  );
}

const styles = StyleSheet.create({
  tabs: {
    width: '100%',
    maxWidth: sizing.contentMaxWidth,
    alignSelf: 'center',
    paddingHorizontal: spacing.md,
  },
});
