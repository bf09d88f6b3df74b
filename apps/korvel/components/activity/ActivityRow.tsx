import Ban from 'lucide-react-native/icons/ban';
import Package from 'lucide-react-native/icons/package';
import ReceiptText from 'lucide-react-native/icons/receipt-text';
import Settings from 'lucide-react-native/icons/settings';
import ShieldCheck from 'lucide-react-native/icons/shield-check';
import Tag from 'lucide-react-native/icons/tag';
import Undo from 'lucide-react-native/icons/undo-2';
import UserRound from 'lucide-react-native/icons/user-round';
import { StyleSheet, View } from 'react-native';
import type { ActivityEvent } from '@/apps/korvel/services/activity/activityEvent';
import { clockText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { useStoredText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const ICONS: Readonly<Record<ActivityEvent['category'], LineIcon>> = {
  sales: ReceiptText,
  inventory: Package,
  product: Tag,
  purchase: Package,
  customer: UserRound,
  user: Settings,
  approval: ShieldCheck,
};
const iconOf = ({ type, category }: ActivityEvent): LineIcon =>
  type === 'void' ? Ban : type === 'refund' ? Undo : ICONS[category];

/** One thing that happened. `time`: where its hour alone does not say when. */
export function ActivityRow({ event, time }: { event: ActivityEvent; time?: string }) {
  const told = useStoredText();
  const { title, description, typed, color, createdAt } = event;
  const Icon = iconOf(event);
  return (
    <View style={styles.row}>
      <View style={[styles.icon, { backgroundColor: `${color}22` }]}>
        <Icon size={18} color={color} />
      </View>
      <View style={atoms.words}>
        <AppText translate={false} numberOfLines={2} style={styles.title}>
          {told(title)}
        </AppText>
        <AppText translate={false} numberOfLines={2} style={styles.description}>
          {told(description, typed)}
        </AppText>
      </View>
      <AppText translate={false} style={styles.time}>
        {time ?? clockText(createdAt)}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 60,
    paddingVertical: spacing.sm,
  },
  icon: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center', borderRadius: radii.md },
  title: { fontSize: 14, lineHeight: 19, fontWeight: fontWeight.semibold },
  description: { color: colors.neutralText, fontSize: 12.5, lineHeight: 17 },
  time: { color: colors.textMuted, fontSize: 12, fontVariant: ['tabular-nums'] },
});
