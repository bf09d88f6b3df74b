import { StyleSheet, View } from 'react-native';
import { clockedText } from '@/apps/korvel/components/attendance/attendanceTexts';
import type { PersonHere } from '@/apps/korvel/services/dashboard/homeFigures';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitNameMark } from '@/ui/kit/KitNameMark';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { spacing } from '@/ui/tokens';
import { HomeCard } from './HomeCard';

const MOST = 6;

/** Who is at work. */
export function PeopleCard({ people }: { people: readonly PersonHere[] }) {
  return (
    <HomeCard
      title="Clocked in today"
      route="/korvel/attendance"
      detail={<KitStatusChip tone="success" label={String(people.length)} />}
    >
      {people.slice(0, MOST).map(({ employeeId, employeeName, timeIn }) => (
        <View key={employeeId} style={[atoms.lineMd, styles.row]}>
          <KitNameMark name={employeeName} size={32} />
          <AppText translate={false} numberOfLines={2} style={[atoms.fill, atoms.semibold]}>
            {employeeName}
          </AppText>
          <AppText muted>{fillText('In {time}', { time: clockedText(timeIn) })}</AppText>
        </View>
      ))}
    </HomeCard>
  );
}

const styles = StyleSheet.create({ row: { paddingVertical: spacing.xs } });
