import { useWindowDimensions } from 'react-native';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { CatalogCategory } from '@/apps/korvel/offline/catalog/types';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { expiryText, stockLook, stockText } from '@/apps/korvel/screens/inventory/stockWords';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { DueBatches } from './DueBatches';
import {
  BarcodeCell,
  CategoryCell,
  ExpiryCell,
  NameCell,
  PriceCell,
  priceText,
  StockCell,
} from './ItemCells';

type Column = RecordColumn<InventoryRow>;

const ALL_COLUMNS = 1200;

export function useStockColumns({
  isServices,
  hasBarcodes,
  showsDue,
  categories,
  onOpen,
}: {
  isServices: boolean;
  hasBarcodes: boolean;
  /** Shows each batch that is due, in place of the first date. */
  showsDue: boolean;
  categories: readonly CatalogCategory[];
  onOpen: (item: InventoryRow) => void;
}): readonly Column[] {
  const mayAdjust = useCan('inventory.adjust');
  const mayEdit = useCan('products.edit');
  const { width } = useWindowDimensions();

  const amount = (field: 'sellingPrice' | 'costPrice', title: string): Column => ({
    title,
    value: (item) => item[field],
    text: (item) => priceText(item, field),
    isNumber: true,
    share: 1.3,
    // A sack of rice, to the centavo.
    minWidth: 98,
    draw: mayEdit ? (item) => <PriceCell item={item} field={field} /> : undefined,
  });

  const expiry: Column = {
    title: 'Expiry',
    value: ({ expiryDate }) => expiryDate,
    text: ({ expiryDate }) => expiryText(expiryDate),
    share: showsDue ? 2.4 : 1.3,
    draw: (item) =>
      showsDue ? (
        <DueBatches item={item} />
      ) : mayAdjust && item.currentStock > 0 ? (
        <ExpiryCell item={item} />
      ) : undefined,
  };
  const ofStock: readonly Column[] = [
    // The first to go where all of them would be cut, unless it is what somebody looks for.
    ...(width >= ALL_COLUMNS || showsDue ? [expiry] : []),
    {
      title: 'Status',
      value: (item) => stockLook(item).label,
      draw: (item) => <KitStatusChip {...stockLook(item)} />,
      share: 1.8,
    },
  ];

  return [
    {
      title: 'Product',
      value: ({ name }) => name,
      share: 4.4,
      draw: (item) => <NameCell item={item} mayEdit={mayEdit} onOpen={() => onOpen(item)} />,
    },
    {
      title: 'Category',
      value: ({ categoryName }) => categoryName,
      share: 2.5,
      draw: mayEdit ? (item) => <CategoryCell item={item} categories={categories} /> : undefined,
    },
    ...(hasBarcodes
      ? [
          {
            title: 'Barcode',
            value: ({ barcode }: InventoryRow) => barcode,
            share: 2,
            minWidth: 126,
            draw: mayEdit ? (item: InventoryRow) => <BarcodeCell item={item} /> : undefined,
          },
        ]
      : []),
    ...(isServices
      ? []
      : [
          {
            title: 'Stock',
            value: ({ currentStock }: InventoryRow) => currentStock,
            text: stockText,
            isNumber: true,
            share: 1.4,
            minWidth: 92,
            draw: mayAdjust ? (item: InventoryRow) => <StockCell item={item} /> : undefined,
          },
        ]),
    amount('sellingPrice', 'Price'),
    amount('costPrice', 'Cost'),
    ...(isServices ? [] : ofStock),
  ];
}
