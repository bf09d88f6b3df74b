import ArrowRight from 'lucide-react-native/icons/arrow-right';
import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { quantityOf } from '@/apps/korvel/screens/inventory/stockWords';
import { stillToCome } from '@/apps/korvel/services/purchasing/purchaseOrderList';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { breakpoints, colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { quantityText } from './orderLook';

type Need = 'out_of_stock' | 'low_stock' | 'not_counted';

const CARDS = [
  { need: 'out_of_stock', label: 'Out of stock', color: '#7F1D1D', soft: '#FFD9D9' },
  { need: 'low_stock', label: 'Low stock', color: '#5C3A00', soft: '#FFE7C2' },
  { need: 'not_counted', label: 'Not counted yet', color: '#334155', soft: '#E2E8F0' },
] as const satisfies ReadonlyArray<{ need: Need; label: string; color: string; soft: string }>;

/** So many goods at most are ordered at once. The rest is there once these have come. */
const MOST = 200;
const MOST_SHOWN = 24;

interface StockRailProps {
  scope: BranchScope;
  /** Goods that a new order begins with. */
  onOrder: (items: readonly InventoryRow[]) => void;
}

/** Shows what runs out, and leads from there to its order with one press. */
export function StockRail({ scope, onOrder }: StockRailProps) {
  const [open, setOpen] = useState<Need>();
  const isNarrow = useWindowDimensions().width < breakpoints.mobile;
  const { value: counts, state } = useLoaded({
    of: scope,
    domains: ['inventory', 'products'],
    load: async () => {
      const [out = 0, low = 0, uncounted = 0] = await Promise.all(
        CARDS.map(({ need }) => inventoryRepository.count({ ...scope, inventoryStatus: need })),
      );
      return { out_of_stock: out, low_stock: low, not_counted: uncounted };
    },
  });
  if (state === 'failed' && !counts) {
    return (
      <AppText muted role="status">
        Inventory could not refresh. Your saved purchase orders remain available.
      </AppText>
    );
  }
  // Full shelves need no card. Until they are looked at it has its room: the tabs below stay under the finger.
  const shown = CARDS.filter(({ need }) => (counts ? counts[need] > 0 : need !== 'not_counted'));
  if (shown.length === 0) return null;
  return (
    <View style={atoms.gapSm}>
      <View style={[styles.rail, isNarrow && styles.narrow]}>
        <View style={atoms.words}>
          <AppText role="heading" style={styles.title}>
            What to order next
          </AppText>
          {isNarrow ? null : (
            <AppText style={styles.hint}>Tap a card: the quantities are filled in for you.</AppText>
          )}
        </View>
        <View style={atoms.row}>
          {shown.map(({ need, label, color, soft }) => (
            <Tappable
              key={need}
              disabled={!counts}
              aria-expanded={open === need}
              onPress={() => setOpen(open === need ? undefined : need)}
              style={[styles.card, isNarrow && styles.small, { backgroundColor: soft }]}
            >
              <AppText translate={false} style={[styles.figure, { color }]}>
                {counts?.[need] ?? '–'}
              </AppText>
              <AppText numberOfLines={2} style={[styles.label, isNarrow && styles.below, { color }]}>
                {label}
              </AppText>
              {isNarrow ? null : <ArrowRight size={16} color={color} />}
            </Tappable>
          ))}
        </View>
      </View>
      {open ? (
        <Replenishment
          key={open}
          scope={scope}
          need={open}
          onOrder={onOrder}
          onClose={() => setOpen(undefined)}
        />
      ) : null}
    </View>
  );
}

const wasCounted = ({ status }: InventoryRow) => status !== 'not_counted';

function standsAt(row: InventoryRow, ordered: number | undefined): string {
  const stock = quantityOf(row);
  if (ordered) {
    return fillText('Stock {stock} · Ordered: {ordered}', { stock, ordered: quantityText(ordered) });
  }
  return wasCounted(row)
    ? fillText('Stock {stock} · Alert at {alert}', { stock, alert: quantityText(row.lowStockThreshold) })
    : 'Not counted yet';
}

function Replenishment({
  scope,
  need,
  onOrder,
  onClose,
}: StockRailProps & { need: Need; onClose: () => void }) {
  const { value: rows = [] } = useLoaded({
    of: { ...scope, need },
    domains: ['inventory', 'products'],
    load: async () =>
      (await inventoryRepository.page({ ...scope, inventoryStatus: need }, { limit: MOST })).records,
  });
  const { value: coming, state } = useLoaded({
    of: scope,
    domains: ['purchase_orders'],
    load: () => stillToCome(scope),
  });
  const [said, setSaid] = useState<ReadonlyMap<string, boolean>>(new Map());
  // Goods that nobody has counted may fill the shelf: they are ordered if somebody says so. Whoever else
  // looks after the shelves may have ordered the rest already.
  const isTaken = (row: InventoryRow) => said.get(row.id) ?? (!coming?.has(row.id) && wasCounted(row));
  const chosen = rows.filter(isTaken);
  const unseen = rows.slice(MOST_SHOWN).filter(isTaken).length;
  return (
    <View style={styles.panel}>
      <View style={atoms.line}>
        <AppText style={[atoms.fill, atoms.semibold]}>Choose what to order</AppText>
        <KitButton compact tone="quiet" label="Close" onPress={onClose} />
        <KitButton
          compact
          label={fillText('Order {count}', { count: chosen.length })}
          disabled={chosen.length === 0 || state === 'loading'}
          onPress={() => {
            onClose();
            onOrder(chosen);
          }}
        />
      </View>
      <View style={atoms.wrap}>
        {rows.slice(0, MOST_SHOWN).map((row) => {
          const isChosen = isTaken(row);
          return (
            <Tappable
              key={row.id}
              role="checkbox"
              aria-checked={isChosen}
              aria-label={fillText(
                isChosen ? 'Remove {name} from draft purchase order' : 'Add {name} to draft purchase order',
                { name: row.name },
              )}
              onPress={() => setSaid(new Map(said).set(row.id, !isChosen))}
              style={[styles.product, isChosen && atoms.chosen]}
            >
              <View style={atoms.fill}>
                <AppText translate={false} numberOfLines={1} style={atoms.semibold}>
                  {row.name}
                </AppText>
                <AppText muted numberOfLines={1} style={styles.stock}>
                  {standsAt(row, coming?.get(row.id))}
                </AppText>
              </View>
              <AppText translate={false} style={styles.mark}>
                {isChosen ? '✓' : '+'}
              </AppText>
            </Tappable>
          );
        })}
      </View>
      {unseen > 0 ? (
        <AppText muted>{fillText('{count} more are part of the order.', { count: unseen })}</AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  rail: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: 10,
    paddingLeft: spacing.lg,
    borderRadius: radii.lg,
    backgroundColor: '#18322E',
  },
  narrow: { flexDirection: 'column', alignItems: 'stretch', paddingLeft: 10, gap: spacing.sm },
  title: { color: '#FFFFFF', fontSize: 14, fontWeight: fontWeight.semibold },
  hint: { color: '#D3E4E0', fontSize: 12 },
  card: {
    minHeight: 52,
    minWidth: 188,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    borderRadius: radii.md,
  },
  small: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'column',
    alignItems: 'flex-start',
    gap: 0,
    padding: 10,
    paddingHorizontal: 10,
  },
  below: { flex: 0, fontSize: 12, lineHeight: 16 },
  figure: { fontSize: 26, lineHeight: 32, fontWeight: fontWeight.bold },
  label: { flex: 1, minWidth: 0, fontSize: 13, fontWeight: fontWeight.semibold },
  panel: {
    gap: spacing.md,
    padding: spacing.md,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radii.lg,
    backgroundColor: colors.surface,
  },
  product: {
    flexGrow: 1,
    flexBasis: 210,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    minHeight: 48,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.xs,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radii.md,
  },
  stock: { fontSize: 12 },
  mark: { color: colors.brandDark, fontSize: 18, fontWeight: fontWeight.bold },
});
