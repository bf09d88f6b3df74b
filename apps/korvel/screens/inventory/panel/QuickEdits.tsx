import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { listLocalCategories } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { BarcodeCell, CategoryCell, PriceCell } from '@/apps/korvel/screens/inventory/list/ItemCells';
import { inventoryCostService } from '@/apps/korvel/services/inventory/inventoryCostService';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, formatPrice } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { spacing } from '@/ui/tokens';

const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <View style={styles.fact}>
    <AppText muted variant="caption">
      {label}
    </AppText>
    {children}
  </View>
);

/** Edits what changes most often, two taps from the list: a phone's list has no cells of its own. */
export function QuickEdits({ item }: { item: InventoryRow }) {
  const scope = { businessId: item.businessId, branchId: item.branchId };
  const { value: categories = [] } = useLoaded({
    of: scope,
    domains: ['products'],
    load: () => listLocalCategories(scope),
  });
  const { value: stock } = useLoaded({
    of: [scope, item.id],
    domains: ['inventory'],
    load: () => inventoryCostService.getState(scope, item),
  });
  return (
    <View style={atoms.wrapMd}>
      <Fact label="Price">
        <PriceCell item={item} field="sellingPrice" />
      </Fact>
      <Fact label="Cost">
        <PriceCell item={item} field="costPrice" />
      </Fact>
      <Fact label="Category">
        <CategoryCell item={item} categories={categories} />
      </Fact>
      {item.itemKind === 'service' ? null : (
        <Fact label="Barcode">
          <BarcodeCell item={item} />
        </Fact>
      )}
      {stock ? (
        <AppText muted variant="caption" style={styles.worth}>
          {fillText('Cost of one in stock: {cost}. All of it: {value}.', {
            cost: formatPrice(stock.averageUnitCost),
            value: formatPeso(stock.inventoryValue),
          })}
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  worth: { flexBasis: '100%' },
  fact: { flexGrow: 1, flexBasis: 130, minWidth: 0, gap: spacing.xs, alignItems: 'flex-start' },
});
