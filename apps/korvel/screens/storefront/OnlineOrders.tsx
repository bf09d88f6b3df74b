import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { shortTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { OnlineOrder } from '@/apps/korvel/offline/storefront/storefrontRecords';
import { onlineStoreService } from '@/apps/korvel/services/storefront/onlineStoreService';
import { formatPeso } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { breakpoints, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { OnlineOrderDetails } from './OnlineOrderDetails';
import { statusChip, WAYS } from './shopWords';

const SHOWN = [
  { key: 'open', label: 'Open orders' },
  { key: 'done', label: 'Earlier orders' },
];

/** What customers have ordered: a new one is confirmed with one tap. */
export function OnlineOrders({ branch }: { branch: BranchScope }) {
  const say = useVisibleText();
  const isWide = useWindowDimensions().width >= breakpoints.tablet;
  const [filters, setFilters] = useState({ show: 'open' });
  const [openedId, setOpenedId] = useState<string>();
  const { action, act } = useAction<string>(sayFailure('Korvel Online'));
  const found = useRecordPages<OnlineOrder>({
    of: branch,
    by: filters,
    domains: ['online_store'],
    page: (after, limit) => onlineStoreService.pageOrders(branch, filters.show === 'open', { after, limit }),
  });
  const details = openedId ? (
    <OnlineOrderDetails
      key={openedId}
      branch={branch}
      id={openedId}
      isBeside={isWide}
      onClose={() => setOpenedId(undefined)}
    />
  ) : null;
  return (
    <View style={styles.sides}>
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
              title={order.customerName}
              right={formatPeso(order.total)}
              subtitle={`${say(WAYS[order.fulfilmentMethod])} · ${shortTimeText(order.submittedAt)}`}
              // Its button says what is missing.
              chip={
                order.status === 'pending_store_approval' ? undefined : (
                  <KitStatusChip {...statusChip(order.status)} />
                )
              }
              last
            />
          )}
          aside={({ id, status }) =>
            status === 'pending_store_approval' ? (
              <View style={styles.aside}>
                <KitButton
                  compact
                  label="Approve"
                  busy={action === id}
                  disabled={action !== null && action !== id}
                  onPress={() => act(id, () => onlineStoreService.decideOrder(branch, id, 'approve'))}
                />
              </View>
            ) : null
          }
          onOpen={({ id }) => setOpenedId(id)}
          empty={
            filters.show === 'open'
              ? { title: 'No open orders.', subtitle: 'Customer orders will appear here in realtime.' }
              : { title: 'No earlier orders.' }
          }
        />
      </View>
      {isWide && details ? <View style={styles.side}>{details}</View> : details}
    </View>
  );
}

const styles = StyleSheet.create({
  sides: { flex: 1, minHeight: 0, flexDirection: 'row' },
  side: { width: 460, minHeight: 0, padding: spacing.md, paddingLeft: 0 },
  aside: { paddingRight: spacing.md, alignSelf: 'center' },
});
