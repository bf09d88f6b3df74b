import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { CustomerBadge } from '@/apps/korvel/components/pos/checkout/CustomerBadge';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { pageCustomers } from '@/apps/korvel/services/customers/customerLists';
import { loyaltyService } from '@/apps/korvel/services/customers/loyaltyService';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { NotebookTabs } from '@/ui/kit/NotebookTabs';
import { pageColumn } from '@/ui/pageColumn';
import { fontSize, fontWeight, spacing } from '@/ui/tokens';
import { ClaimDesk } from './cards/ClaimDesk';
import { ClaimHistory, useClaims } from './cards/ClaimHistory';
import { OverdrawnCards } from './cards/OverdrawnCards';
import { PointsDialog } from './cards/PointsDialog';
import { RewardsSetup } from './cards/RewardsSetup';

const TABS = ['Customers', 'Rewards Setup', 'Claims'] as const;
type Tab = (typeof TABS)[number];

/** Shows what regulars have collected, what they get for it, and the codes that they bring. */
export function LoyaltyScreen() {
  const { businessId, branchId } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const [tab, setTab] = useState<Tab>('Customers');
  const tabs = (
    <NotebookTabs
      connectToNext={false}
      items={TABS.map((name) => ({ key: name, label: name }))}
      active={tab}
      onChange={(next) => setTab(next as Tab)}
    />
  );
  return (
    <KorvelShell subtitle="Points, cards, and rewards" fillHeight showHeader>
      {tab === 'Customers' ? (
        <PointsList branch={branch} tabs={tabs} />
      ) : (
        <ScrollView contentContainerStyle={styles.content}>
          {tabs}
          {tab === 'Claims' ? (
            <>
              <ClaimDesk branch={branch} />
              <AllClaims branch={branch} />
            </>
          ) : (
            <RewardsSetup branch={branch} />
          )}
        </ScrollView>
      )}
    </KorvelShell>
  );
}

const AllClaims = ({ branch }: { branch: BranchScope }) => <ClaimHistory claims={useClaims(branch).value} />;

type Collector = Customer & { id: string; points: number };

const columns: ReadonlyArray<RecordColumn<Collector>> = [
  {
    title: 'Customer',
    value: ({ customerName }) => customerName,
    draw: (customer) => <CustomerBadge customer={{ ...customer, phone: undefined, address: undefined }} />,
    share: 3,
  },
  { title: 'Phone', value: ({ phone }) => phone, share: 2 },
  { title: 'Points', value: ({ points }) => points, isNumber: true },
];

function PointsList({ branch, tabs }: { branch: BranchScope; tabs: React.ReactNode }) {
  const [filters, setFilters] = useState({ query: '' });
  const [shown, setShown] = useState<string>();
  const found = useRecordPages<Collector>({
    of: branch,
    by: filters,
    domains: ['customers', 'loyalty'],
    async page(after, limit) {
      const { records, next } = await pageCustomers({ ...branch, ...filters }, { after, limit });
      const ids = records.map(({ id }) => id);
      const points = await loyaltyService.getBalanceMap(branch.businessId, ids);
      return { next, records: records.map((who) => ({ ...who, points: points.get(who.id) ?? 0 })) };
    },
  });
  return (
    <>
      <RecordList
        found={found}
        columns={columns}
        card={(customer) => (
          <View style={styles.card}>
            <CustomerBadge customer={customer}>
              <AppText style={styles.points}>
                {fillText(customer.points === 1 ? '{count} point' : '{count} points', {
                  count: customer.points.toLocaleString('en-PH'),
                })}
              </AppText>
            </CustomerBadge>
          </View>
        )}
        onOpen={({ id }) => setShown(id)}
        empty={
          filters.query
            ? { title: 'No customer matches your search.' }
            : { title: 'Nobody is on file yet.', subtitle: 'A name is enough to begin.' }
        }
        exported={{ fileName: 'points', title: 'Points' }}
        header={
          <>
            {tabs}
            <OverdrawnCards branch={branch} onOpen={setShown} />
          </>
        }
        filters={{
          fields: [{ name: 'query', label: 'Name, phone or card', kind: 'text' }],
          values: filters,
          onChange: setFilters,
        }}
      />
      {shown ? (
        <PointsDialog key={shown} branch={branch} customerId={shown} onClose={() => setShown(undefined)} />
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  content: {
    ...pageColumn,
    gap: spacing.md,
    paddingVertical: spacing.md,
  },
  card: { paddingVertical: spacing.sm },
  points: { color: '#9A5200', fontSize: fontSize.body, fontWeight: fontWeight.bold },
});
