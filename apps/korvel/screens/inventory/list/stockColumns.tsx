import { StyleSheet, View } from 'react-native';
import { ProductPicture } from '@/apps/korvel/components/catalog/ProductPicture';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/records';
import { EditableCell } from '@/apps/korvel/screens/inventory/EditableCell';
import {
  dueText,
  expiryText,
  inventoryStatusMeta,
  stockText,
} from '@/apps/korvel/screens/inventory/stockWords';
import { productService, variantService } from '@/apps/korvel/services/catalog/productService';
import { readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { countStock, setFirstExpiry } from '@/apps/korvel/services/inventory/stockCommands';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { Tappable } from '@/ui/Tappable';
import { radii, spacing } from '@/ui/tokens';

/** An emptied field changes nothing: a price is never lost by a slip. */
function readAmount(typed: string): number | undefined {
  const value = readOptionalNumber(typed);
  return value !== undefined && Number.isFinite(value) && value >= 0 ? value : undefined;
}

const savePrice = (item: InventoryRow, patch: { sellingPrice?: number; costPrice?: number }) =>
  item.variantId
    ? variantService.update(item, item.variantId, patch)
    : productService.update(item, item.productId, patch);

export function useStockColumns({
  isServices,
  showsDue,
  onOpen,
}: {
  isServices: boolean;
  /** Each batch that is due, in place of the first date. */
  showsDue: boolean;
  onOpen: (item: InventoryRow) => void;
}): ReadonlyArray<RecordColumn<InventoryRow>> {
  const mayAdjust = useCan('inventory.adjust');
  const mayEdit = useCan('products.edit');

  const price = (field: 'sellingPrice' | 'costPrice', title: string, nameOf: string) =>
    ({
      title,
      value: (item: InventoryRow) => item[field],
      isNumber: true,
      share: 1.4,
      draw: (item: InventoryRow) => {
        const amount = item[field];
        const text = amount === undefined ? '' : formatPeso(amount);
        return mayEdit ? (
          <EditableCell
            name={fillText(nameOf, { name: item.name })}
            text={text}
            typed={amount === undefined ? '' : String(amount)}
            read={readAmount}
            onSave={(value) => savePrice(item, { [field]: value })}
            failedTitle="Price not saved"
          />
        ) : (
          <AppText translate={false}>{text}</AppText>
        );
      },
    }) satisfies RecordColumn<InventoryRow>;

  const stock: RecordColumn<InventoryRow> = {
    title: 'Stock',
    value: ({ currentStock }) => currentStock,
    isNumber: true,
    share: 1.4,
    draw: (item) =>
      mayAdjust ? (
        <EditableCell
          isStrong
          name={fillText('Stock of {name}', { name: item.name })}
          text={stockText(item)}
          typed={String(item.currentStock)}
          read={readAmount}
          onSave={(counted) => countStock(item, counted, 'Inventory setup table')}
          failedTitle="Quantity not saved"
        />
      ) : (
        <AppText translate={false} style={atoms.semibold}>
          {stockText(item)}
        </AppText>
      ),
  };

  return [
    {
      title: 'Product',
      value: ({ name }) => name,
      share: 4,
      draw: (item) => (
        <Tappable
          aria-label={item.name}
          onPress={() => onOpen(item)}
          hoveredStyle={styles.hovered}
          style={styles.product}
        >
          <ProductPicture of={item} size={36} />
          <View style={atoms.fill}>
            <AppText translate={false} numberOfLines={2} style={atoms.semibold}>
              {item.name}
            </AppText>
            <AppText translate={false} muted variant="caption" numberOfLines={1}>
              {item.sku ?? item.barcode ?? ''}
            </AppText>
          </View>
        </Tappable>
      ),
    },
    { title: 'Category', value: ({ categoryName }) => categoryName, share: 1.6 },
    ...(isServices ? [] : [stock]),
    price('sellingPrice', 'Price', 'Price of {name}'),
    price('costPrice', 'Cost', 'Cost of {name}'),
    ...(isServices
      ? []
      : [
          {
            title: 'Expiry',
            value: ({ expiryDate }: InventoryRow) => expiryDate,
            text: ({ expiryDate }: InventoryRow) => expiryText(expiryDate),
            share: showsDue ? 2.4 : 1.3,
            draw: (item: InventoryRow) =>
              showsDue ? (
                <AppText translate={false}>{dueText(item)}</AppText>
              ) : mayAdjust && item.currentStock > 0 ? (
                <EditableCell
                  isText
                  name={fillText('Expiry of {name}', { name: item.name })}
                  text={expiryText(item.expiryDate)}
                  typed={item.expiryDate ?? ''}
                  read={(typed) => typed.trim()}
                  onSave={(expiry) => setFirstExpiry(item, expiry)}
                  failedTitle="Expiry date not saved"
                />
              ) : undefined,
          },
          {
            title: 'Status',
            value: ({ status }: InventoryRow) => inventoryStatusMeta[status].label,
            draw: ({ status }: InventoryRow) => <KitStatusChip {...inventoryStatusMeta[status]} />,
            share: 1.9,
          },
        ]),
  ];
}

const styles = StyleSheet.create({
  product: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    width: '100%',
    minHeight: 44,
    borderRadius: radii.sm,
  },
  hovered: { opacity: 0.7 },
});
