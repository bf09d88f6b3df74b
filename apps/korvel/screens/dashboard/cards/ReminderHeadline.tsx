import ChevronDown from 'lucide-react-native/icons/chevron-down';
import ChevronUp from 'lucide-react-native/icons/chevron-up';
import { useEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useBusinessDay } from '@/apps/korvel/components/sync/useBusinessDay';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type NotificationItem, sayAgain } from '@/apps/korvel/services/notifications/notificationItem';
import { reminderPreferenceService } from '@/apps/korvel/services/notifications/reminderPreferenceService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { X } from '@/ui/icons/lineIcons';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const TONES = {
  urgent: { ink: '#B91C1C', soft: '#FEECEC', border: '#F5B8C0' },
  warning: { ink: '#9A5200', soft: '#FBF0E2', border: '#F6D39B' },
  info: { ink: '#1D4FC7', soft: '#EAF1FF', border: '#B7CFFB' },
} as const;

type Reminder = Pick<NotificationItem, 'title' | 'message' | 'priority' | 'relatedRoute' | 'sentences'>;

export interface ReminderHeadlineProps {
  branch: BranchScope;
  reminders: readonly Reminder[];
  /** Absent: its page opens. */
  onOpen?: (route: string) => void;
}

/** Shows what has to be done soon, one after the other: what is late comes first. */
export function ReminderHeadline({ branch, reminders, onOpen = pushRoute }: ReminderHeadlineProps) {
  const today = useBusinessDay();
  const scope = `${branch.businessId}:${branch.branchId}`;
  const { value: isClosed, again } = useLoaded({
    of: scope,
    known: () => reminderPreferenceService.peekDashboardDismissed(scope, today),
    load: () => reminderPreferenceService.isDashboardDismissedToday(scope, today),
  });
  const [place, setPlace] = useState(0);
  const [isCollapsed, setCollapsed] = useState(false);
  const { width } = useWindowDimensions();
  const [tallest, setTallest] = useState({ width, height: 0 });
  const [lineHeight, setLineHeight] = useState(0);
  const count = reminders.length;
  useEffect(() => {
    // Collapsed, it stands still: that is also how somebody stops it who reads slowly.
    if (count < 2 || isCollapsed) return;
    const seconds = reminderPreferenceService.peek().rotateSeconds;
    const timer = setInterval(() => setPlace((before) => before + 1), seconds * 1000);
    return () => clearInterval(timer);
  }, [count, isCollapsed]);
  const shown = reminders[place % Math.max(1, count)];
  if (isClosed !== false) return null;
  // What was done while somebody looked leaves its room: the tiles below stay where they are.
  if (!shown) return lineHeight > 0 ? <View style={{ height: lineHeight }} /> : null;
  sayAgain(shown);
  const { ink, soft, border } = TONES[shown.priority];
  return (
    <View
      onLayout={({ nativeEvent: { layout } }) => setLineHeight(layout.height)}
      style={[styles.line, { backgroundColor: soft, borderColor: border }]}
    >
      <Tappable onPress={() => shown.relatedRoute && onOpen(shown.relatedRoute)} style={styles.main}>
        <View aria-hidden style={[styles.mark, { backgroundColor: ink }]}>
          <AppText translate={false} style={styles.sign}>
            !
          </AppText>
        </View>
        <View
          onLayout={({ nativeEvent: { layout } }) => {
            if (isCollapsed) return;
            setTallest((before) =>
              before.width === width && before.height >= layout.height
                ? before
                : { width, height: layout.height },
            );
          }}
          // Home stays where it is under the finger while a shorter one takes its turn.
          style={[
            atoms.fill,
            styles.words,
            !isCollapsed && tallest.width === width && { minHeight: tallest.height },
          ]}
        >
          {isCollapsed ? (
            <AppText numberOfLines={1} style={[atoms.bold, { color: ink }]}>
              {count === 1 ? '1 reminder' : fillText('{count} reminders', { count })}
            </AppText>
          ) : (
            <>
              <AppText numberOfLines={2} style={[atoms.bold, { color: ink }]}>
                {shown.title}
              </AppText>
              <AppText numberOfLines={3} style={styles.message}>
                {shown.message}
              </AppText>
            </>
          )}
        </View>
        {count > 1 ? (
          <AppText translate={false} style={[atoms.bold, { color: ink }]}>
            {(place % count) + 1}/{count}
          </AppText>
        ) : null}
      </Tappable>
      <Tappable
        aria-label={isCollapsed ? 'Expand reminders' : 'Collapse reminders'}
        aria-expanded={!isCollapsed}
        onPress={() => setCollapsed(!isCollapsed)}
        style={styles.next}
      >
        {isCollapsed ? <ChevronDown size={18} color={ink} /> : <ChevronUp size={18} color={ink} />}
      </Tappable>
      <Tappable
        aria-label="Close reminders for today"
        onPress={() => reminderPreferenceService.dismissDashboardForToday(scope, today).then(again, again)}
        style={styles.next}
      >
        <X color={ink} size={18} />
      </Tappable>
    </View>
  );
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xs,
    paddingLeft: spacing.md,
    paddingRight: spacing.xs,
    borderRadius: radii.lg,
    borderWidth: 1,
  },
  main: {
    flex: 1,
    minWidth: 0,
    minHeight: 54,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingVertical: spacing.sm,
  },
  mark: { width: 30, height: 30, alignItems: 'center', justifyContent: 'center', borderRadius: radii.sm },
  words: { justifyContent: 'center' },
  sign: { color: colors.textOnBrand, fontSize: 17, fontWeight: fontWeight.bold },
  message: { color: colors.text, fontSize: 12.5, lineHeight: 17 },
  next: { minWidth: 40, minHeight: 44, flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
});
