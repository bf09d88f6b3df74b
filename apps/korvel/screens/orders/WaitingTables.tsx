import { StyleSheet, View } from 'react-native';
import { inPlace, shortNameOf } from '@/apps/korvel/components/orders/rowNames';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { RowOfOrder } from '@/apps/korvel/services/orders/rows/orderRow';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

/** As many tables as are seen at once; the others are behind "Open bills". */
const MOST = 24;

interface WaitingTablesProps {
  rows: readonly RowOfOrder[];
  onOpen: (row: RowOfOrder) => void;
  /** Held: to move it, split it or pay it together with others. */
  onHold: (row: RowOfOrder) => void;
}

/**
 * Lists open bills in an empty cart: one tap takes a table's bill into it, to add to it, change it or charge
 * it.
 */
export function WaitingTables({ rows, onOpen, onHold }: WaitingTablesProps) {
  const say = useVisibleText();
  const isKitchen = useBusinessWorkspace().vertical.food !== undefined;
  if (rows.length === 0) return null;
  return (
    <View style={styles.tables}>
      {rows
        .toSorted(inPlace)
        .slice(0, MOST)
        .map((row) => (
          <View key={row.id} style={styles.slot}>
            <Tappable
              onPress={() => onOpen(row)}
              onLongPress={() => onHold(row)}
              hoveredStyle={atoms.softer}
              style={styles.table}
            >
              <AppText translate={false} numberOfLines={1} style={styles.name}>
                {shortNameOf(row, say)}
              </AppText>
              <AppText translate={false} muted numberOfLines={1} style={styles.sum}>
                {formatPeso(row.balance)}
              </AppText>
            </Tappable>
          </View>
        ))}
      {isKitchen || rows.length > 1 ? (
        <AppText muted variant="caption" style={styles.hint}>
          {isKitchen
            ? 'Hold one to move it, split it or pay it with others.'
            : 'Hold one to pay it with others.'}
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  tables: { flexDirection: 'row', flexWrap: 'wrap', padding: spacing.sm },
  slot: { width: '33.3%', padding: 3 },
  table: {
    minHeight: 56,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.xs,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  name: { fontSize: 16, lineHeight: 21, fontWeight: fontWeight.bold },
  hint: { width: '100%', padding: spacing.sm, textAlign: 'center' },
  sum: { fontSize: 11.5, lineHeight: 16, fontVariant: ['tabular-nums'] },
});
