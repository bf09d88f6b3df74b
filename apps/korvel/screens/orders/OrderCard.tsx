import Ban from 'lucide-react-native/icons/ban';
import CalendarDays from 'lucide-react-native/icons/calendar-days';
import Check from 'lucide-react-native/icons/check';
import CookingPot from 'lucide-react-native/icons/cooking-pot';
import Pencil from 'lucide-react-native/icons/pencil';
import ShoppingBag from 'lucide-react-native/icons/shopping-bag';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { nameOf } from '@/apps/korvel/components/orders/rowNames';
import { shortNumber } from '@/apps/korvel/components/sales/soldText';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { billSumsOf } from '@/apps/korvel/services/orders/papers/billPaper';
import { isOfOrder, isOwed, type OrderRow, WALK_IN } from '@/apps/korvel/services/orders/rows/orderRow';
import { isForKitchen, mayBeCooked } from '@/apps/korvel/services/orders/rows/rowActs';
import { isFoodService, orderTypeIn } from '@/apps/korvel/services/pos/orderTypes';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { type LineIcon, MoreHorizontal, Printer, Truck, Utensils } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { markChosen, Tappable } from '@/ui/Tappable';
import { breakpoints, colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';
import { momentOf, PREP_CHIPS, statusChipOf, typeLabel, useStatusText } from './rowTexts';
import { useMissedByKitchen } from './useMissedByKitchen';
import type { RowActs } from './useRowActs';

export const TYPE_LOOKS: Readonly<Record<OrderRow['type'], { icon: LineIcon; ink: string; soft: string }>> = {
  dine_in: { icon: Utensils, ink: '#007A3D', soft: '#E4F5EA' },
  take_out: { icon: ShoppingBag, ink: '#A14F00', soft: '#FCF0DF' },
  delivery: { icon: Truck, ink: '#6C28D9', soft: '#EFE8FC' },
  event: { icon: CalendarDays, ink: '#007A3D', soft: '#E4F5EA' },
};

/** A sale of which something was given back cannot be voided any more: the rest is refunded as well. */
const TAKEN_BACK: ReadonlySet<string> = new Set(['voided', 'refunded', 'partially_refunded']);

interface OrderCardProps {
  row: OrderRow;
  vertical: BusinessVerticalId;
  /** The buttons for this order are open. */
  isOpen: boolean;
  mayVoid: boolean;
  /** Orders the goods from a supplier. */
  onBuy?: () => void;
  acts: RowActs;
  isSelected: boolean;
  onSelect: () => void;
  onShow: () => void;
  onToggle: () => void;
}

/** One order in the list: a line on a tablet, two on a phone, and below it what can be done with it. */
export function OrderCard(props: OrderCardProps) {
  const { row, vertical, isOpen, isSelected, onSelect, onShow, onToggle } = props;
  const say = useVisibleText();
  const isWide = useWindowDimensions().width >= breakpoints.mobile;
  const {
    icon: Icon,
    ink,
    soft,
  } = TYPE_LOOKS[row.type === 'event' ? row.type : orderTypeIn(vertical, row.type)];
  const name = nameOf(row, say);
  const count = say(
    fillText(row.itemCount === 1 ? '{count} item' : '{count} items', { count: row.itemCount }),
  );
  const isNamed =
    name === row.customer || name === say(row.customer) || (!isWide && row.customer === WALK_IN);
  // A deposit is no sale of goods.
  const event = !isWide && row.paymentEvent ? say(row.paymentEvent) : undefined;
  // The whole number is in the details: on a small phone it took three lines of each sale.
  const receipt = row.source === 'sale' ? row.raw.receiptNumber : '';
  const info = receipt ? row.info.replace(receipt, `#${shortNumber(receipt)}`) : say(row.info);
  const about = [event, isNamed ? undefined : say(row.customer), count, info].filter(Boolean);
  const status = statusChipOf(row, useStatusText());
  const isOfParty = row.source === 'catering' || (row.source === 'sale' && row.raw.cateringBookingId);
  const isCooked = isFoodService(vertical) && !isOfParty && isForKitchen(row);
  const chip = isCooked ? PREP_CHIPS[row.prepStatus] : status;
  const isMissed = useMissedByKitchen(row);
  const kitchen = isMissed ? ({ label: 'Not in kitchen yet', tone: 'warning' } as const) : chip;
  // People ask sooner what became of an order's money than what a cook did.
  const state = TAKEN_BACK.has(row.status) ? status : kitchen;
  const paid = isOfOrder(row) && isOwed(row) ? billSumsOf(row.raw).paid : 0;
  return (
    <View style={styles.card}>
      <View style={atoms.line}>
        <Tappable
          role="checkbox"
          aria-checked={isSelected}
          aria-label={`${say(typeLabel(row.type, vertical))}. ${say(fillText('Select {number}', { number: row.number }))}`}
          onPress={onSelect}
          style={[styles.type, { backgroundColor: isSelected ? colors.brand : soft }]}
        >
          {isSelected ? <Check size={22} color={colors.textOnBrand} /> : <Icon size={20} color={ink} />}
        </Tappable>
        <Tappable
          aria-label={fillText('View order details for {number}', { number: row.number })}
          onPress={onShow}
          style={styles.content}
        >
          <View style={styles.words}>
            <AppText translate={false} numberOfLines={1} style={styles.name}>
              {name}
            </AppText>
            {/* An allergy that is cut is none. */}
            <AppText translate={false} numberOfLines={3} muted style={styles.detail}>
              {about.join(' · ')}
            </AppText>
            {isWide ? null : (
              <View style={styles.second}>
                <KitStatusChip {...state} />
              </View>
            )}
          </View>
          {isWide ? (
            <>
              <View style={styles.number}>
                <AppText
                  translate={false}
                  numberOfLines={1}
                  adjustsFontSizeToFit
                  style={[styles.order, row.status === 'voided' && styles.voided]}
                >
                  {row.number}
                </AppText>
                <AppText translate="dates" numberOfLines={1} muted style={styles.detail}>
                  {[row.paymentEvent && say(row.paymentEvent), momentOf(row.occurredAt)]
                    .filter(Boolean)
                    .join(' · ')}
                </AppText>
              </View>
              <View style={styles.state}>
                <KitStatusChip {...state} />
              </View>
            </>
          ) : null}
          <View style={[styles.sum, !isWide && styles.atTop]}>
            <AppText translate={false} style={styles.amount}>
              {formatPeso(isOwed(row) ? row.balance : row.amount)}
            </AppText>
            {paid > 0 ? (
              <AppText translate={false} muted style={styles.detail}>
                {`DP ${formatPeso(paid)}`}
              </AppText>
            ) : null}
            {row.refundAmount ? (
              <AppText translate={false} style={[styles.detail, atoms.danger]}>
                {`${say('Refund')} ${formatPeso(row.refundAmount)}`}
              </AppText>
            ) : null}
            {isWide ? null : (
              <AppText muted style={styles.detail}>
                {nearTimeText(row.occurredAt)}
              </AppText>
            )}
          </View>
        </Tappable>
        <Tappable
          aria-label={fillText('Actions for {number}', { number: row.number })}
          aria-expanded={isOpen}
          onPress={onToggle}
          {...markChosen(isOpen)}
          role="button"
          style={styles.more}
        >
          <MoreHorizontal size={22} color={colors.brand} />
        </Tappable>
      </View>
      {isOpen ? <Tray {...props} /> : null}
    </View>
  );
}

/** The commonest act first, and filled. */
function Tray({ row, vertical, mayVoid, acts, onShow, onBuy }: OrderCardProps) {
  const isBill = row.source === 'bill';
  const mayEdit = isBill && row.status !== 'voided';
  const { width } = useWindowDimensions();
  const isWide = width >= breakpoints.mobile;
  const hasRoom = width >= breakpoints.tablet;
  return (
    <View style={[atoms.wrap, styles.tray]}>
      {isOwed(row) ? (
        <KitButton
          label={fillText('Pay · {amount}', { amount: formatPeso(row.balance) })}
          accessibilityLabel={fillText('Pay balance for {number}', { number: row.number })}
          onPress={() => acts.open('pay', row)}
          style={[styles.pay, !isWide && styles.alone]}
        />
      ) : null}
      <KitButton
        tone="secondary"
        icon={mayEdit && hasRoom ? <Pencil size={17} color={colors.brand} /> : undefined}
        label={mayEdit ? 'Edit Order' : row.source === 'sale' ? 'View' : 'Open'}
        onPress={() => (mayEdit ? acts.open('edit', row) : onShow())}
        style={atoms.grow}
      />
      {isFoodService(vertical) && mayBeCooked(row) ? (
        <KitButton
          tone="secondary"
          icon={hasRoom ? <CookingPot size={17} color={colors.brand} /> : undefined}
          label={acts.sending === row.id ? 'Sending…' : hasRoom ? 'Send to Kitchen' : 'Kitchen'}
          disabled={acts.sending === row.id}
          onPress={() => acts.send(row)}
          style={atoms.grow}
        />
      ) : null}
      {row.source !== 'sale' && (isWide || !isBill) ? (
        <KitIconButton
          aria-label="Print order slip"
          icon={<Printer size={20} color={colors.brand} />}
          onPress={() => acts.printSlip(row)}
        />
      ) : null}
      {mayVoid && !TAKEN_BACK.has(row.status) ? (
        <KitIconButton
          aria-label="Void order"
          icon={<Ban size={20} color={colors.danger} />}
          onPress={() => acts.open('void', row)}
        />
      ) : null}
      {onBuy ? (
        <KitButton
          tone="secondary"
          label="Create Purchase Order"
          onPress={onBuy}
          style={isWide ? atoms.grow : styles.alone}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { marginHorizontal: -spacing.md, paddingLeft: spacing.md, paddingRight: spacing.sm },
  content: {
    flex: 1,
    minWidth: 0,
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingVertical: spacing.sm,
  },
  type: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: radii.md },
  words: { flex: 3, minWidth: 0 },
  name: { fontSize: fontSize.subtitle, lineHeight: 20, fontWeight: fontWeight.bold },
  detail: { fontSize: 12, lineHeight: 17 },
  // Beside the sum there is room on the last line.
  second: { marginTop: 2, marginRight: -92 },
  number: { flex: 2.2, minWidth: 0 },
  order: { fontSize: 12.5, lineHeight: 18, fontWeight: fontWeight.semibold },
  voided: { color: colors.danger, textDecorationLine: 'line-through' },
  state: { width: 168 },
  sum: { minWidth: 92, alignItems: 'flex-end' },
  atTop: { alignSelf: 'flex-start' },
  amount: {
    fontSize: fontSize.subtitle,
    lineHeight: 20,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  more: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center', borderRadius: radii.md },
  tray: { paddingBottom: spacing.md, paddingLeft: spacing.xs },
  pay: { flexGrow: 2 },
  alone: { flexBasis: '100%' },
});
