import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { tablesTaken } from '@/apps/korvel/services/preparation/tablesTaken';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

/** A carinderia has fewer; who has more types the others. */
const USUAL = 20;

interface TableNumbersProps {
  scope: BranchScope;
  selected?: string;
  onSelect: (table: string) => void;
}

/** One tap names the table: with a tray in one hand nobody types. Those where others sit already are marked. */
export function TableNumbers({ scope, selected, onSelect }: TableNumbersProps) {
  const { businessId, branchId } = scope;
  const { value: taken = [] } = useLoaded({
    of: { businessId, branchId },
    domains: ['operations'],
    load: () => tablesTaken({ businessId, branchId }),
  });
  const highest = Math.max(USUAL, ...taken.map(Number).filter((number) => number <= 60));
  return (
    <View style={styles.tables}>
      {Array.from({ length: highest }, (_, index) => String(index + 1)).map((table) => {
        const isTaken = taken.includes(table);
        return (
          <Tappable
            key={table}
            {...markChosen(table === selected)}
            aria-label={fillText(isTaken ? 'Table {table}, open bill' : 'Table {table}', { table })}
            onPress={() => onSelect(table)}
            style={[styles.table, isTaken && styles.taken, table === selected && atoms.chosen]}
          >
            <AppText translate={false} style={styles.text}>
              {table}
            </AppText>
          </Tappable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  tables: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  table: {
    width: 46,
    height: 46,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  taken: { borderColor: '#D97706', backgroundColor: '#FFF8E1' },
  text: { fontSize: 17, fontWeight: fontWeight.bold },
});
