import { ScrollView, StyleSheet, View } from 'react-native';
import { queueOf } from '@/apps/korvel/services/clinic/visit';
import type { ClinicDays } from '@/apps/korvel/services/clinic/visits';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { weekdayAndDayText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { spacing } from '@/ui/tokens';
import type { VisitActs } from './useVisitActs';
import { VisitList } from './VisitList';

interface QueueViewProps {
  found: ClinicDays | undefined;
  acts: VisitActs;
  /** The person who looks sees their own patients alone, and no doctor has their account. */
  isUnknownDoctor: boolean;
}

/** Who is here and who comes: the next step of each is one tap. */
export function QueueView({ found, acts, isUnknownDoctor }: QueueViewProps) {
  if (!found) return <LoadingSpinner />;
  const queue = queueOf(found.visits);
  const waiting = queue.filter(({ status }) => status === 'checked_in' || status === 'waiting').length;
  return (
    <ScrollView style={atoms.grow} contentContainerStyle={styles.page}>
      <View style={atoms.line}>
        <View style={atoms.words}>
          <AppText role="heading" variant="heading">
            Today’s patient timeline
          </AppText>
          <AppText muted>{weekdayAndDayText(philippineBusinessDate())}</AppText>
        </View>
        {waiting > 0 ? (
          <KitStatusChip tone="warning" label={fillText('{count} waiting', { count: waiting })} />
        ) : null}
      </View>
      {queue.length === 0 ? (
        <KitEmptyState
          title={isUnknownDoctor ? 'Which doctor are you?' : 'Queue is clear.'}
          subtitle={
            isUnknownDoctor
              ? 'Ask the owner to choose your account for your name in Services & Providers. Your patients are here then.'
              : undefined
          }
        />
      ) : (
        <VisitList visits={queue} clashes={found.clashes} acts={acts} leads />
      )}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ page: { padding: spacing.lg, gap: spacing.xs } });
