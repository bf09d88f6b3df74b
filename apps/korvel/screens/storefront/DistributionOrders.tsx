import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { DistributionOrder } from '@/apps/korvel/offline/storefront/storefrontRecords';
import { distributionService } from '@/apps/korvel/services/storefront/distributionService';
import { formatPeso } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { breakpoints, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { DistributionOrderDetails } from './DistributionOrderDetails';
import { statusChip } from './shopWords';

const SHOWN = [
  { key: 'open', label: 'Open orders' },
  { key: 'done', label: 'Earlier orders' },
];

/** What other stores have ordered before the truck comes. */
export function DistributionOrders({ branch }: { branch: BranchScope }) {
  const isWide = useWindowDimensions().width >= breakpoints.tablet;
  const [filters, setFilters] = useState({ show: 'open' });
  const [openedId, setOpenedId] = useState<string>();
  const { action, act } = useAction<string>(sayFailure('Distribution Store'));
  const found = useRecordPages<DistributionOrder>({
    of: branch,
    by: filters,
    domains: ['online_store'],
    page: (after, limit) => distributionService.pageOrders(branch, filters.show === 'open', { after, limit }),
  });
  const details = openedId ? (
    <DistributionOrderDetails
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
          card={({
            businessName,
            customerName,
            orderNumber,
            status,
            deliveredSubtotal,
            requestedSubtotal,
          }) => (
            <KitListRow
              translate={false}
              title={businessName}
              right={formatPeso(deliveredSubtotal ?? requestedSubtotal)}
              subtitle={`${orderNumber} · ${customerName}`}
              chip={status === 'submitted' ? undefined : <KitStatusChip {...statusChip(status)} />}
              last
            />
          )}
          aside={({ id, status }) =>
            status === 'submitted' ? (
              <View style={styles.aside}>
                <KitButton
                  compact
                  label="Confirm"
                  busy={action === id}
                  disabled={action !== null && action !== id}
                  onPress={() => act(id, () => distributionService.setOrderStatus(branch, id, 'confirmed'))}
                />
              </View>
            ) : null
          }
          onOpen={({ id }) => setOpenedId(id)}
          empty={
            filters.show === 'open'
              ? { title: 'No open orders.', subtitle: 'Orders of store owners appear here within seconds.' }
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
