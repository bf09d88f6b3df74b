import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { ProgramKind } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { CustomerDetails } from '@/apps/korvel/screens/customers/CustomerDetails';
import {
  type CardQuery,
  type CustomerCard,
  rewardProgramService,
} from '@/apps/korvel/services/customers/rewardProgramService';
import { dayText } from '@/platform/values/businessDate';
import { AppText } from '@/ui/AppText';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitNameMark } from '@/ui/kit/KitNameMark';
import { KitStatusChip, type KitStatusChipProps } from '@/ui/kit/KitStatusChip';
import { ClaimHistory, useClaims } from './ClaimHistory';
import { RewardProgramSetupPanel } from './RewardProgramSetupPanel';

const EMPTY: Readonly<Record<ProgramKind, string>> = {
  points: 'No customers have chosen the Points card yet.',
  punch: 'No customers have chosen the Punch card yet.',
  membership: 'No customers have chosen Membership yet.',
};
const TITLES: Readonly<Record<ProgramKind, string>> = {
  points: 'Loyalty Points Cardholders',
  punch: 'Loyalty Punch Cardholders',
  membership: 'Membership Cardholders',
};
const STATUSES = [
  { key: 'all', label: 'All statuses' },
  { key: 'active', label: 'Active' },
  { key: 'pending_payment', label: 'Waiting for payment' },
  { key: 'expired', label: 'Expired' },
  { key: 'declined', label: 'Declined' },
];
const ORDERS = [
  { key: 'newest', label: 'Newest first' },
  { key: 'name', label: 'Name A–Z' },
  { key: 'status', label: 'By status' },
];
const CHIPS: Readonly<Record<CustomerCard['status'], KitStatusChipProps>> = {
  active: { label: 'Active', tone: 'success' },
  pending_payment: { label: 'Waiting for payment', tone: 'warning' },
  expired: { label: 'Expired', tone: 'danger' },
  declined: { label: 'Declined', tone: 'neutral' },
};

const columns: ReadonlyArray<RecordColumn<CustomerCard>> = [
  { title: 'Customer', value: ({ customerName }) => customerName, share: 2.4 },
  { title: 'Phone', value: ({ customerPhone }) => customerPhone, share: 1.8 },
  { title: 'Card number', value: ({ cardNumber }) => cardNumber, share: 2 },
  {
    title: 'Collected',
    value: ({ kind, currentValue }) => (kind === 'membership' ? undefined : currentValue),
    isNumber: true,
  },
  {
    title: 'Joined',
    value: ({ joinedAt }) => joinedAt,
    text: ({ joinedAt }) => dayText(joinedAt),
    share: 1.5,
  },
  {
    title: 'Expiry',
    value: ({ expiresAt }) => expiresAt,
    text: ({ expiresAt }) => (expiresAt ? dayText(expiresAt) : '—'),
    share: 1.5,
  },
  {
    title: 'Status',
    value: ({ status }) => CHIPS[status].label,
    isWord: true,
    draw: ({ status }) => <KitStatusChip {...CHIPS[status]} />,
    share: 1.6,
  },
];

export interface CustomerCardholdersPanelProps {
  branch: BranchScope;
  kind: ProgramKind;
  header: ReactNode;
}

/** One kind of card: what it gives, who holds it, and what was given for it. */
export function CustomerCardholdersPanel({ branch, kind, header }: CustomerCardholdersPanelProps) {
  const userId = useVerifiedKorvelSession()?.userId;
  const maySetUp = useCan('membership.manage');
  const [filters, setFilters] = useState({ query: '', status: 'all', sort: 'newest' });
  const [shown, setShown] = useState<string>();
  const { query, status, sort } = filters;
  const wanted: CardQuery = {
    kind,
    query,
    status: status === 'all' ? undefined : (status as CardQuery['status']),
    sort: sort === 'newest' ? undefined : (sort as CardQuery['sort']),
  };
  const found = useRecordPages<CustomerCard>({
    of: [branch, kind],
    by: filters,
    domains: ['loyalty', 'customers'],
    page: (after, limit) => rewardProgramService.pageEnrollments(branch, wanted, { after, limit }),
    count: () => rewardProgramService.countEnrollments(branch, wanted),
  });
  const claims = useClaims(branch, kind);
  // What stands below the claims comes with them: it would drop when they do.
  const isRead = claims.state !== 'loading';
  return (
    <View style={{ flex: 1, minHeight: 0 }}>
      <RecordList
        found={claims.state === 'loading' ? claims : found}
        columns={columns}
        card={(card) => (
          <KitListRow
            translate={false}
            icon={<KitNameMark name={card.customerName} size={40} />}
            title={card.customerName}
            subtitle={card.cardNumber}
            right={kind === 'membership' ? undefined : card.currentValue.toLocaleString('en-PH')}
            chip={<KitStatusChip {...CHIPS[card.status]} />}
            last
          />
        )}
        onOpen={({ customerId }) => setShown(customerId)}
        empty={{
          title: query.trim() || status !== 'all' ? 'No customer matches your search.' : EMPTY[kind],
        }}
        exported={isRead ? { fileName: `${kind}-cardholders`, title: TITLES[kind] } : undefined}
        header={
          <>
            {header}
            {maySetUp ? <RewardProgramSetupPanel branch={branch} focusKind={kind} /> : null}
            <ClaimHistory claims={claims.value} />
            {isRead ? (
              <AppText role="heading" style={{ fontWeight: '800' }}>
                {TITLES[kind]}
              </AppText>
            ) : null}
          </>
        }
        filters={
          isRead
            ? {
                fields: [
                  { name: 'query', label: 'Name, phone or card', kind: 'text' },
                  {
                    name: 'status',
                    label: 'Filter cardholders by status',
                    kind: 'choice',
                    options: STATUSES,
                  },
                  { name: 'sort', label: 'Sort cardholders', kind: 'choice', options: ORDERS },
                ],
                values: filters,
                onChange: setFilters,
              }
            : undefined
        }
      />
      {shown ? (
        <CustomerDetails
          key={shown}
          customerId={shown}
          branch={branch}
          userId={userId}
          onClose={() => setShown(undefined)}
        />
      ) : null}
    </View>
  );
}
