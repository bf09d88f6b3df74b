import { StyleSheet, View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { useSelection } from '@/apps/korvel/components/lists/useSelection';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { costText, shortDate } from '@/apps/korvel/services/purchasing/documents/paperWords';
import type {
  PurchaseOrderFilter,
  PurchaseOrderSummary,
} from '@/apps/korvel/services/purchasing/purchaseOrderList';
import { purchaseOrderService } from '@/apps/korvel/services/purchasing/purchaseOrderService';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { nearDayText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { BulkActions } from './BulkActions';
import { PURCHASE_ORDER_STATUS_META, type PurchaseOrderTab, StatusBadge } from './orderLook';

const columns: ReadonlyArray<RecordColumn<PurchaseOrderSummary>> = [
  { title: 'PO number', value: ({ poNumber }) => poNumber },
  { title: 'Supplier', value: ({ supplierName }) => supplierName },
  { title: 'Date', value: ({ createdAt }) => shortDate(createdAt) },
  { title: 'Status', value: ({ status }) => PURCHASE_ORDER_STATUS_META[status].label, isWord: true },
  { title: 'Total', value: ({ totalAmount }) => totalAmount ?? '' },
];

const filterOf = (tab: PurchaseOrderTab, search: string): PurchaseOrderFilter =>
  tab === 'allocated'
    ? { search, isAllocated: true }
    : tab === 'all' || tab === 'suppliers'
      ? { search }
      : { search, statuses: [tab] };

interface OrderListProps {
  scope: BranchScope;
  tab: PurchaseOrderTab;
  search: string;
  onSearch: (search: string) => void;
  openedId: string | undefined;
  onOpen: (id: string) => void;
  header?: React.ReactNode;
  onNew?: () => void;
}

/** The branch's orders, newest first. */
export function OrderList(props: OrderListProps) {
  const { scope, tab, search, onSearch, openedId, onOpen, header, onNew } = props;
  const selection = useSelection();
  const found = useRecordPages({
    of: { ...scope, tab },
    by: search,
    domains: ['purchase_orders'],
    page: (after, limit) =>
      purchaseOrderService.pagePurchaseOrders(scope, filterOf(tab, search), { after, limit }),
  });
  const isFirst = tab === 'all' && !search.trim();
  return (
    <RecordList
      found={found}
      columns={columns}
      isNeverTable
      card={(order) => <POListRow po={order} />}
      onOpen={({ id }) => onOpen(id)}
      openId={openedId}
      selection={selection}
      actions={<BulkActions scope={scope} ids={[...selection.ids]} />}
      header={header}
      filters={{
        fields: [{ name: 'search', label: 'PO number or supplier', kind: 'text' }],
        values: { search },
        onChange: (values) => onSearch(values.search),
      }}
      acts={onNew ? [{ label: 'New purchase order', onPress: onNew }] : []}
      empty={
        isFirst
          ? {
              title: 'No purchase orders yet.',
              subtitle: 'Order what runs out, and receive it into stock from here.',
            }
          : { title: 'No purchase orders here.', subtitle: 'Choose another tab, or search for another word.' }
      }
    />
  );
}

function POListRow({ po }: { po: PurchaseOrderSummary }) {
  // Said twice, the day was cut off, and with it the end of a long number.
  const saysDay = po.poNumber.includes(philippineBusinessDate(po.createdAt).replaceAll('-', ''));
  return (
    <View style={styles.row}>
      <View style={atoms.line}>
        <AppText translate={false} numberOfLines={1} style={[atoms.fill, styles.name]}>
          {po.supplierName}
        </AppText>
        <AppText translate={false} style={styles.total}>
          {costText(po.totalAmount)}
        </AppText>
      </View>
      {/* Where number and state have no room beside each other, the state goes below: orders of one day
          differ at the end of their numbers. */}
      <View style={atoms.lineWrap}>
        <AppText muted numberOfLines={1} style={styles.number}>
          {saysDay ? po.poNumber : `${po.poNumber} · ${nearDayText(po.createdAt)}`}
        </AppText>
        <StatusBadge status={po.status} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { gap: 6, paddingVertical: spacing.md },
  name: { fontSize: 14, fontWeight: fontWeight.semibold },
  total: { fontSize: 14, fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'], color: colors.text },
  number: { flexGrow: 1, fontSize: 12 },
});
