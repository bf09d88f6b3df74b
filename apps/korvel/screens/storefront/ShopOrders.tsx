import { type ComponentType, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { DistributionOrder, OnlineOrder } from '@/apps/korvel/offline/storefront/storefrontRecords';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { breakpoints, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import type { ShopOrderProps } from './ShopOrderFrame';
import { statusChip } from './shopWords';

interface ShopOrdersProps<Order extends OnlineOrder | DistributionOrder> {
  branch: BranchScope;
  shopName: string;
  pageOrders: (
    branch: BranchScope,
    areOpen: boolean,
    place: { after?: string | null; limit?: number },
  ) => Promise<RecordPage<Order>>;
  rowOf: (order: Order) => { title: string; subtitle: string; right: string };
  /** The answer that a new order waits for: one tap gives it. */
  answer: { to: Order['status']; label: string; give: (id: string) => Promise<unknown> };
  Details: ComponentType<ShopOrderProps>;
  /** The text where there is no open order. */
  hint: string;
}

const SHOWN = [
  { key: 'open', label: 'Open orders' },
  { key: 'done', label: 'Earlier orders' },
];

/** Lists what was ordered in one of the shops. */
export function ShopOrders<Order extends OnlineOrder | DistributionOrder>({
  branch,
  shopName,
  pageOrders,
  rowOf,
  answer,
  Details,
  hint,
}: ShopOrdersProps<Order>) {
  const isWide = useWindowDimensions().width >= breakpoints.tablet;
  const [filters, setFilters] = useState({ show: 'open' });
  const [openedId, setOpenedId] = useState<string>();
  const { action, act } = useAction<string>(sayFailure(shopName));
  const areOpen = filters.show === 'open';
  const found = useRecordPages<Order>({
    of: branch,
    by: filters,
    domains: ['online_store'],
    page: (after, limit) => pageOrders(branch, areOpen, { after, limit }),
  });
  const details = openedId ? (
    <Details
      key={openedId}
      branch={branch}
      id={openedId}
      isBeside={isWide}
      onClose={() => setOpenedId(undefined)}
    />
  ) : null;
  return (
    <View style={atoms.sides}>
      <View style={atoms.fill}>
        <RecordList
          found={found}
          isNeverTable
          filters={{
            fields: [{ kind: 'choice', name: 'show', label: 'Show', options: SHOWN }],
            values: filters,
            onChange: setFilters,
          }}
          columns={[{ title: 'Order', value: ({ orderNumber }) => orderNumber }]}
          card={(order) => (
            <KitListRow
              translate={false}
              {...rowOf(order)}
              // The row's button says what is missing.
              chip={order.status === answer.to ? undefined : <KitStatusChip {...statusChip(order.status)} />}
              last
            />
          )}
          aside={({ id, status }) =>
            status === answer.to ? (
              <View style={styles.aside}>
                <KitButton
                  compact
                  label={answer.label}
                  busy={action === id}
                  disabled={action !== null && action !== id}
                  onPress={() => act(id, () => answer.give(id))}
                />
              </View>
            ) : null
          }
          onOpen={({ id }) => setOpenedId(id)}
          empty={areOpen ? { title: 'No open orders.', subtitle: hint } : { title: 'No earlier orders.' }}
        />
      </View>
      {isWide && details ? <View style={styles.side}>{details}</View> : details}
    </View>
  );
}

const styles = StyleSheet.create({
  side: { width: 460, minHeight: 0, padding: spacing.md, paddingLeft: 0 },
  aside: { paddingRight: spacing.md, alignSelf: 'center' },
});
