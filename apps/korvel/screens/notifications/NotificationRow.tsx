import Archive from 'lucide-react-native/icons/archive';
import CloudUpload from 'lucide-react-native/icons/cloud-upload';
import Package from 'lucide-react-native/icons/package';
import ReceiptText from 'lucide-react-native/icons/receipt-text';
import RefreshCw from 'lucide-react-native/icons/refresh-cw';
import ShieldCheck from 'lucide-react-native/icons/shield-check';
import UserRound from 'lucide-react-native/icons/user-round';
import { StyleSheet, View } from 'react-native';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import type { NotificationCategory } from '@/apps/korvel/offline/notifications/notice';
import { timeAgo } from '@/apps/korvel/services/activity/activityEvent';
import { type NotificationItem, sayAgain } from '@/apps/korvel/services/notifications/notificationItem';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { Banknote, ChartNoAxesColumnIncreasing, type LineIcon, Truck } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { useStoredText, useVisibleFacts, useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const ICONS: Readonly<Record<NotificationCategory, LineIcon>> = {
  inventory: Package,
  sales: ReceiptText,
  money: Banknote,
  purchase_orders: Truck,
  employees: UserRound,
  reports: ChartNoAxesColumnIncreasing,
  backup: CloudUpload,
  sync: RefreshCw,
  security: ShieldCheck,
};

const LOOKS = {
  urgent: { ink: '#B91C1C', soft: '#FEECEC' },
  warning: { ink: '#9A5200', soft: '#FBF0E2' },
  info: { ink: '#1D4FC7', soft: '#EAF1FF' },
} as const;

export interface NotificationRowProps {
  item: NotificationItem;
  expanded: boolean;
  now: number;
  branchName?: string;
  /** Whether there is a page that the reader may open. */
  canOpen: boolean;
  onToggle: (item: NotificationItem) => void;
  onMarkRead: (item: NotificationItem) => void;
  onDismiss: (item: NotificationItem) => void;
  /** The row that lessons point at. */
  walkthroughAnchor?: boolean;
}

/** A sentence in two lines, so that a small phone shows its sums; opened, all of it with its figures, and the way to where it is settled. */
export function NotificationRow(props: NotificationRowProps) {
  const { item, expanded, now, canOpen, onToggle, onMarkRead, onDismiss, walkthroughAnchor = false } = props;
  const { id, title, message, subject = '', typed = [subject], priority, category, read, createdAt } = item;
  const { relatedRoute } = item;
  sayAgain(item);
  const say = useVisibleText();
  const sayFacts = useVisibleFacts();
  // Some notices have taken their sentence from the trail.
  const told = useStoredText();
  const ofRow = (part: string) => `notifications:${part}${walkthroughAnchor ? '' : `:${id}`}`;
  const row = useGuidedTarget(ofRow('item'));
  const actions = useGuidedTarget(ofRow('actions'));
  const { ink, soft } = LOOKS[priority];
  const Icon = ICONS[category];
  const { text, count } = timeAgo(createdAt, now);
  return (
    <View ref={row.ref} onLayout={row.onLayout} style={expanded && { backgroundColor: `${soft}88` }}>
      <Tappable
        aria-expanded={expanded}
        onPress={() => onToggle(item)}
        hoveredStyle={!expanded && atoms.softer}
        style={styles.row}
      >
        <View style={[styles.icon, { backgroundColor: read ? colors.neutralSoft : soft }]}>
          <Icon size={20} color={read ? colors.textMuted : ink} />
        </View>
        <View style={atoms.words}>
          <View style={styles.head}>
            {read ? null : (
              <View role="img" aria-label={say('Unread')} style={[styles.dot, { backgroundColor: ink }]} />
            )}
            <AppText
              numberOfLines={expanded ? undefined : 2}
              style={[atoms.fill, styles.title, !read && atoms.bold]}
            >
              {title}
            </AppText>
            <AppText muted style={styles.time}>
              {count === undefined ? text : fillText(text, { count })}
            </AppText>
          </View>
          <AppText
            translate={false}
            numberOfLines={expanded ? undefined : 2}
            style={expanded ? styles.whole : styles.message}
          >
            {told(sayFacts(message, typed), typed)}
          </AppText>
          {expanded ? <Facts {...props} /> : null}
        </View>
      </Tappable>
      {expanded ? (
        <View style={styles.opened}>
          <Figures item={item} />
          <View ref={actions.ref} onLayout={actions.onLayout} style={atoms.row}>
            {canOpen && relatedRoute ? (
              <KitButton
                compact
                label="Open"
                onPress={() => void pushRoute(relatedRoute)}
                style={atoms.fill}
              />
            ) : null}
            <KitButton
              compact
              tone="secondary"
              label={read ? 'Mark Unread' : 'Mark Read'}
              onPress={() => onMarkRead(item)}
              style={!canOpen && atoms.fill}
            />
            <KitButton
              compact
              tone="secondary"
              label="Dismiss"
              icon={<Archive size={16} color={colors.brand} />}
              onPress={() => onDismiss(item)}
              style={!canOpen && atoms.fill}
            />
          </View>
        </View>
      ) : null}
    </View>
  );
}

/** Says where something happened, by whom and when. */
function Facts({ item, branchName }: NotificationRowProps) {
  const say = useVisibleText();
  const { module, user, date, time } = item.details;
  const facts = [item.details.branch || branchName, say(module), user && say(user), `${date}, ${time}`];
  return (
    <AppText muted translate="dates" style={styles.facts}>
      {facts.filter(Boolean).join(' · ')}
    </AppText>
  );
}

function Figures({ item: { figures, details } }: { item: NotificationItem }) {
  const sayFacts = useVisibleFacts();
  const { previousValue, newValue } = details;
  const cells = figures ?? [
    ...(previousValue ? [{ label: 'Before', value: previousValue }] : []),
    ...(newValue ? [{ label: 'After', value: newValue }] : []),
  ];
  if (cells.length === 0) return null;
  return (
    <View style={atoms.row}>
      {cells.map(({ label, value, ...cell }) => {
        const isBad = 'isBad' in cell && cell.isBad === true;
        return (
          <View key={label} style={[styles.figure, isBad && styles.badFigure]}>
            <AppText numberOfLines={1} style={[styles.label, isBad && styles.bad]}>
              {label}
            </AppText>
            <AppText
              translate={false}
              numberOfLines={3}
              style={[figures ? styles.amount : styles.value, isBad && styles.bad]}
            >
              {sayFacts(value)}
            </AppText>
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: spacing.md, padding: spacing.md },
  icon: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center', borderRadius: radii.md },
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  title: { color: colors.text, fontSize: 15, lineHeight: 20 },
  time: { fontSize: 12, lineHeight: 16 },
  message: { color: colors.textMuted, fontSize: 13, lineHeight: 18 },
  whole: { color: colors.text, fontSize: 14, lineHeight: 20 },
  facts: { marginTop: 2, fontSize: 12.5, lineHeight: 18 },
  opened: { gap: spacing.md, paddingHorizontal: spacing.md, paddingBottom: spacing.md },
  figure: {
    flex: 1,
    minWidth: 0,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radii.md,
    backgroundColor: colors.surface,
  },
  badFigure: { borderColor: '#F5B8C0', backgroundColor: '#FEECEC' },
  label: { color: colors.textMuted, fontSize: 12.5, lineHeight: 17 },
  amount: { color: colors.text, fontSize: 15, lineHeight: 20, fontWeight: fontWeight.bold },
  value: { color: colors.text, fontSize: 13, lineHeight: 18, fontWeight: fontWeight.medium },
  bad: { color: '#B91C1C' },
});
