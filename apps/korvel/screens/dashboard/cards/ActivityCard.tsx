import { StyleSheet, View } from 'react-native';
import { useMinute } from '@/apps/korvel/components/sync/useMinute';
import { type ActivityEvent, timeAgo } from '@/apps/korvel/services/activity/activityEvent';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useStoredText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { HomeCard } from './HomeCard';

export interface ActivityCardProps {
  title: string;
  events: readonly ActivityEvent[];
  /** The page where the rest of the events stand. */
  route?: string;
}

/** The last things that happened in the branch. */
export function ActivityCard({ title, events, route }: ActivityCardProps) {
  const now = useMinute();
  const told = useStoredText();
  return (
    <HomeCard
      title={title}
      route={route}
      detail={route ? <AppText style={styles.all}>View all</AppText> : null}
    >
      {events.map(({ id, title: what, description, typed, color, createdAt }) => {
        const { text, count } = timeAgo(createdAt, now);
        return (
          <View key={id} style={atoms.row}>
            <View style={[styles.dot, { backgroundColor: color }]} />
            <View style={atoms.words}>
              <View style={atoms.line}>
                <AppText translate={false} numberOfLines={2} style={[atoms.fill, atoms.semibold]}>
                  {told(what)}
                </AppText>
                <AppText muted variant="caption">
                  {count === undefined ? text : fillText(text, { count })}
                </AppText>
              </View>
              <AppText muted translate={false} numberOfLines={2}>
                {told(description, typed)}
              </AppText>
            </View>
          </View>
        );
      })}
    </HomeCard>
  );
}

const styles = StyleSheet.create({
  all: { color: colors.brandDark, fontWeight: fontWeight.semibold },
  dot: { width: 9, height: 9, marginTop: spacing.sm - 1, borderRadius: 5 },
});
