import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { AdvanceOrderDetails } from '@/apps/korvel/components/orders/advance/AdvanceOrderDetails';
import { advanceChipOf } from '@/apps/korvel/components/orders/advance/advanceChips';
import { momentText } from '@/apps/korvel/components/orders/eventText';
import { goodsText } from '@/apps/korvel/components/sales/soldText';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { AdvanceOrder } from '@/apps/korvel/services/orders/advanceOrder';
import {
  type AdvanceOrderList,
  advanceOrderService,
} from '@/apps/korvel/services/orders/advanceOrderService';
import { priceColumn } from '@/apps/korvel/services/printing/exportTable';
import { menuPictures } from '@/apps/korvel/services/shell/menuPictures';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';

const LISTS: ReadonlyArray<{ key: AdvanceOrderList; label: string }> = [
  { key: 'waiting', label: 'Waiting' },
  { key: 'done', label: 'Handed over' },
  { key: 'cancelled', label: 'Voided' },
];

const EMPTY: Readonly<Record<AdvanceOrderList, string>> = {
  waiting: 'No advance orders.',
  done: 'No order was handed over yet.',
  cancelled: 'No order was voided.',
};

const readyText = ({ readyDate, readyAt }: AdvanceOrder) => momentText(readyDate, readyAt.slice(11, 16));
const goodsOf = ({ lines }: AdvanceOrder) =>
  goodsText(
    lines.flatMap(({ quantity: qty, status, ...goods }) => (status === 'cancelled' ? [] : { ...goods, qty })),
  );

const columns: ReadonlyArray<RecordColumn<AdvanceOrder>> = [
  { title: 'Wanted', value: ({ readyAt }) => readyAt, text: readyText, share: 2 },
  { title: 'Customer', value: ({ customerName }) => customerName, share: 2 },
  { title: 'Items', value: goodsOf, share: 2.6 },
  priceColumn('Total', ({ netTotal }) => netTotal, { share: 1.3 }),
  priceColumn('Balance', ({ balanceDue }) => balanceDue, { share: 1.3 }),
  {
    title: 'Status',
    value: (order) => advanceChipOf(order).label,
    isWord: true,
    draw: (order) => <KitStatusChip {...advanceChipOf(order)} />,
    share: 1.5,
  },
];

/** A file has the room for more. */
const exportedColumns: ReadonlyArray<RecordColumn<AdvanceOrder>> = [
  { title: 'Number', value: ({ orderNumber }) => orderNumber },
  ...columns,
  { title: 'Address', value: ({ deliveryAddress }) => deliveryAddress },
];

const card = (order: AdvanceOrder) => (
  <View style={styles.card}>
    <KitListRow
      last
      translate={false}
      title={order.customerName}
      subtitle={readyText(order)}
      meta={goodsOf(order)}
      right={formatPeso(order.balanceDue > 0 ? order.balanceDue : order.netTotal)}
      chip={<KitStatusChip {...advanceChipOf(order)} />}
    />
  </View>
);

/** Lists what customers come back for, the next one first. New orders are taken at the till. */
export function AdvanceOrdersScreen({ orderId }: { orderId?: string }) {
  const { businessId, branchId } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const [filters, setFilters] = useState({ search: '', show: 'waiting' });
  const [shown, setShown] = useState(orderId);
  const show = filters.show as AdvanceOrderList;
  const found = useRecordPages<AdvanceOrder>({
    of: branch,
    by: filters,
    domains: ['operations'],
    page: (after, limit) => advanceOrderService.page({ ...branch, ...filters, show }, { after, limit }),
  });
  const add = { label: 'Add Advance Order', onPress: () => pushRoute('/korvel/pos?mode=advance-order') };
  return (
    <KorvelShell title="Advance Orders" fillHeight showHeader>
      <RecordList
        found={found}
        columns={columns}
        card={card}
        onOpen={({ id }) => setShown(id)}
        filters={{
          fields: [
            { name: 'search', label: 'Customer or order number', kind: 'text' },
            { name: 'show', label: 'Orders shown', kind: 'choice', options: LISTS },
          ],
          values: filters,
          onChange: setFilters,
        }}
        acts={[add]}
        exported={{ fileName: 'advance-orders', title: 'Advance Orders', columns: exportedColumns }}
        empty={
          filters.search
            ? { title: fillText('No order matches “{text}”.', { text: filters.search }) }
            : {
                picture: menuPictures.transactions,
                title: EMPTY[show],
                subtitle:
                  show === 'waiting' ? 'What customers order for another day is listed here.' : undefined,
              }
        }
      />
      {shown ? (
        <AdvanceOrderDetails
          key={shown}
          orderId={shown}
          branch={branch}
          onHandOver={({ id }) => pushRoute(`/korvel/pos?operationalOrderId=${id}`)}
          onClose={() => setShown(undefined)}
        />
      ) : null}
    </KorvelShell>
  );
}

const styles = StyleSheet.create({ card: { flex: 1 } });
