import AlarmClock from 'lucide-react-native/icons/alarm-clock';
import BellRing from 'lucide-react-native/icons/bell-ring';
import Check from 'lucide-react-native/icons/check';
import CookingPot from 'lucide-react-native/icons/cooking-pot';
import SendHorizontal from 'lucide-react-native/icons/send-horizontal';
import WifiOff from 'lucide-react-native/icons/wifi-off';
import { StyleSheet, View } from 'react-native';
import { guestsText } from '@/apps/korvel/components/orders/eventText';
import { shortNameOf } from '@/apps/korvel/components/orders/rowNames';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import { operationalOrderOf } from '@/apps/korvel/services/orders/operationalOrder';
import type { RowOfOrder } from '@/apps/korvel/services/orders/rows/orderRow';
import { formatPeso } from '@/platform/values/money';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { TYPE_LOOKS } from './OrderCard';
import { goodsText, waitingText } from './rowTexts';
import { useMissedByKitchen } from './useMissedByKitchen';

interface State {
  label: string;
  icon: LineIcon;
  ink: string;
}

const NOT_SENT: State = { label: 'Not sent yet', icon: SendHorizontal, ink: '#1D4FC7' };
const COOKING: State = { label: 'In the kitchen', icon: CookingPot, ink: '#8A4B00' };
const MISSED: State = { label: 'Not in kitchen yet', icon: WifiOff, ink: colors.danger };
const STATES: Readonly<Record<string, State>> = {
  not_sent: NOT_SENT,
  ready: { label: 'Ready to serve', icon: BellRing, ink: '#0B7A43' },
  served: { label: 'Served', icon: Check, ink: colors.textMuted },
};

/**
 * Answers how a bill stands. A dish that has yet to reach the kitchen comes first: nobody else will think of
 * it.
 */
function stateOf({ raw }: RowOfOrder): State {
  const { lines, servingStatus } = operationalOrderOf(raw);
  if (lines.some(({ status }) => status === 'draft')) return NOT_SENT;
  return STATES[servingStatus] ?? COOKING;
}

interface BillTileProps {
  row: RowOfOrder;
  name: string;
  now: number;
  isKitchen: boolean;
  /** The minutes that the kitchen may take. Absent: it does not say how far it is. */
  lateAfter?: number;
  isChosen: boolean;
  onPress: () => void;
  /** Adds the bill to those that are chosen. */
  onHold: () => void;
}

/** A table or a take-out: what it is called, what it comes to, and how it stands. */
export function BillTile({ row, name, now, isKitchen, lateAfter, isChosen, onPress, onHold }: BillTileProps) {
  const say = useVisibleText();
  const state = stateOf(row);
  const isCooking = state === COOKING;
  const isMissed = useMissedByKitchen(row) && isCooking;
  const { label, icon, ink } = isMissed ? MISSED : state;
  const { lastSend, details } = readOrder(row.raw);
  const sentAt = Date.parse(lastSend?.at ?? '');
  const isWaiting = isCooking && lateAfter !== undefined && now - sentAt > lateAfter * 60_000;
  const hasState = isKitchen && !(isCooking && lateAfter === undefined);
  const color = isWaiting ? colors.danger : ink;
  const StateIcon = isWaiting ? AlarmClock : icon;
  const table = row.type === 'dine_in' && row.tableLabel ? shortNameOf(row, say) : undefined;
  const { icon: TypeIcon, ink: typeInk } = TYPE_LOOKS[row.type];
  const guests = row.guestCount && say(guestsText(row.guestCount));
  const time = (
    <AppText translate="dates" style={[styles.time, isWaiting && atoms.danger]}>
      {/* What was ordered yesterday would be "15:35" old, which reads as the time when somebody comes for it. */}
      {details.readyAt ? nearTimeText(details.readyAt) : waitingText(row.occurredAt, now)}
    </AppText>
  );
  return (
    <Tappable
      {...markChosen(isChosen)}
      role="button"
      aria-label={`${name}, ${formatPeso(row.balance)}, ${hasState ? say(label) : goodsText(row)}`}
      onPress={onPress}
      onLongPress={onHold}
      style={[styles.tile, isWaiting && styles.late, isChosen && [atoms.chosen, styles.chosen]]}
    >
      <View style={atoms.line}>
        {table || !isKitchen ? null : <TypeIcon size={18} color={typeInk} />}
        <AppText translate={false} numberOfLines={1} style={table ? styles.table : styles.name}>
          {table || name}
        </AppText>
        {table ? (
          <>
            <AppText translate={false} muted numberOfLines={1} style={styles.guests}>
              {guests || ''}
            </AppText>
            {time}
          </>
        ) : null}
      </View>
      <View style={atoms.line}>
        <AppText translate={false} style={styles.sum}>
          {formatPeso(row.balance)}
        </AppText>
        {/* A name needs the whole line. */}
        {table ? null : time}
      </View>
      {hasState ? (
        <View style={styles.state}>
          <StateIcon size={14} color={color} />
          <AppText numberOfLines={1} style={[styles.stateText, { color }]}>
            {label}
          </AppText>
        </View>
      ) : (
        <AppText translate={false} muted numberOfLines={1}>
          {goodsText(row)}
        </AppText>
      )}
    </Tappable>
  );
}

const styles = StyleSheet.create({
  tile: {
    minHeight: 100,
    margin: spacing.xs,
    padding: spacing.md,
    justifyContent: 'space-between',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  chosen: { borderWidth: 2, padding: spacing.md - 1 },
  late: { borderColor: '#E9A5A3', backgroundColor: colors.dangerSoft },
  table: { fontSize: 26, lineHeight: 32, fontWeight: fontWeight.bold },
  name: { flexShrink: 1, fontSize: 15, lineHeight: 32, fontWeight: fontWeight.bold },
  guests: { flex: 1, fontSize: 12, lineHeight: 17 },
  time: { fontSize: 12, lineHeight: 17, fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
  sum: { flex: 1, fontSize: 18, lineHeight: 26, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  state: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  stateText: { flexShrink: 1, fontSize: 11.5, lineHeight: 16, fontWeight: fontWeight.semibold },
});
