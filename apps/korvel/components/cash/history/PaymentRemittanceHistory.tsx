import { useState } from 'react';
import { FilterFields } from '@/apps/korvel/components/lists/FilterFields';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Remittance } from '@/apps/korvel/offline/cash/records';
import { branchesWithRemittances, refreshRemittances } from '@/apps/korvel/services/cash/otherBranches';
import {
  businessDateOf,
  cashierOf,
  type DocumentPlace,
  dayText,
  historyColumns,
  labelStatus,
  remittedAmount,
} from '@/apps/korvel/services/cash/remittanceDocuments';
import { type RemittanceFilters, remittanceService } from '@/apps/korvel/services/cash/remittanceService';
import { canBeDecided } from '@/apps/korvel/services/cash/reviewRemittance';
import { formatPeso } from '@/platform/money';
import { KitListRow } from '@/ui/kit/KitListRow';
import { colors } from '@/ui/tokens';
import { DecisionDialog } from './DecisionDialog';
import { RemittanceChip } from './RemittanceChip';
import { RemittanceDetails } from './RemittanceDetails';

const ALL = 'all';
const DOMAINS = ['cashbox', 'reports'];

const differenceText = (difference: number): string =>
  `${difference > 0 ? '+' : ''}${formatPeso(difference)}`;

const columnsFor = (isBlind: boolean, hasBranches: boolean): ReadonlyArray<RecordColumn<Remittance>> => [
  {
    title: 'Date',
    value: businessDateOf,
    text: (remittance) => dayText(businessDateOf(remittance)),
    share: 2,
  },
  { title: 'Cashier', value: cashierOf, share: 2 },
  ...(hasBranches ? [{ title: 'Branch', value: ({ shift }: Remittance) => shift.branchName, share: 2 }] : []),
  {
    title: 'Remitted',
    value: remittedAmount,
    text: (remittance) => formatPeso(remittedAmount(remittance)),
    isNumber: true,
    share: 2,
  },
  ...(isBlind
    ? []
    : [
        {
          title: 'Variance',
          value: ({ difference }: Remittance) => difference,
          text: ({ difference }: Remittance) => (difference === 0 ? '—' : differenceText(difference)),
          isNumber: true,
          share: 2,
        },
      ]),
  {
    title: 'Status',
    value: ({ status }) => labelStatus(status),
    draw: (remittance) => <RemittanceChip {...remittance} />,
    share: 3,
  },
];

const FIELDS = [
  { name: 'search', label: 'Search date, amount, cashier, or reference…', kind: 'text' },
  { name: 'from', label: 'From', kind: 'date' },
  { name: 'to', label: 'To', kind: 'date' },
  {
    name: 'status',
    label: 'Status',
    kind: 'choice',
    options: [
      { key: ALL, label: 'All statuses' },
      { key: 'pending_owner_approval', label: 'Pending owner approval' },
      { key: 'approved', label: 'Approved' },
      { key: 'rejected', label: 'Rejected' },
      { key: 'voided_duplicate', label: 'Duplicate corrected' },
    ],
  },
] as const;

const DIFFERENCE_FIELD = {
  name: 'difference',
  label: 'Difference',
  kind: 'choice',
  options: [
    { key: ALL, label: 'With and without difference' },
    { key: 'balanced', label: 'Balanced' },
    { key: 'shortage', label: 'Shortage' },
    { key: 'overage', label: 'Overage' },
  ],
} as const;

const unlessAll = <Key extends string>(key: string): Key | undefined =>
  key === ALL || key === '' ? undefined : (key as Key);

export interface PaymentRemittanceHistoryProps extends DocumentPlace {
  businessId: string;
  branchId: string;
  /** Only the hand-overs of this cashier. */
  cashierId?: string;
  /** Without what should have been there. */
  isBlind: boolean;
  canReview: boolean;
  /** A link, or the hand-over that was just made. */
  highlightId?: string;
  openReview?: boolean;
}

/** Every hand-over of a branch, and what the owner said to it. */
export function PaymentRemittanceHistory({
  businessId,
  branchId,
  businessName,
  branchName,
  cashierId,
  isBlind,
  canReview,
  highlightId,
  openReview = false,
}: PaymentRemittanceHistoryProps) {
  const place = { businessName, branchName };
  const [filters, setFilters] = useState({ search: '', from: '', to: '', status: ALL, difference: ALL });
  const [openedId, setOpenedId] = useState(highlightId);
  // Once: a decision that is being made stays as it is, whatever arrives meanwhile.
  const [decidedId, setDecidedId] = useState(openReview && canReview ? highlightId : undefined);
  const filter: RemittanceFilters = {
    cashierId,
    search: filters.search,
    from: unlessAll(filters.from),
    to: unlessAll(filters.to),
    status: unlessAll(filters.status),
    difference: unlessAll(filters.difference),
  };
  const { value: branchIds = [branchId] } = useLoaded({
    of: { businessId, branchId, cashierId },
    async load() {
      // Cashiers see their own branch alone.
      if (cashierId !== undefined) return [branchId];
      const visible = await branchesWithRemittances(businessId, branchId);
      // What is on the device is shown meanwhile, and stays when there is no network.
      void refreshRemittances(businessId, visible.slice(1)).catch(() => undefined);
      return visible;
    },
  });
  const found = useRecordPages({
    of: { businessId, branchIds, cashierId },
    by: filters,
    domains: DOMAINS,
    page: (after, limit) => remittanceService.page({ businessId, branchIds }, filter, { after, limit }),
  });
  // Also one that the filters leave out, or that has yet to come from the cloud.
  const { value: opened } = useLoaded({
    of: openedId && { businessId, openedId },
    domains: DOMAINS,
    load: async () => (openedId ? remittanceService.get(businessId, openedId) : undefined),
  });
  const isOwn = !cashierId || opened?.shift.cashierId === cashierId;
  const isFiltered = Object.values(filters).some((value) => value !== '' && value !== ALL);

  return (
    <>
      <RecordList
        found={found}
        columns={columnsFor(isBlind, branchIds.length > 1)}
        card={(remittance) => (
          <KitListRow
            translate={false}
            title={formatPeso(remittedAmount(remittance))}
            subtitle={[
              dayText(businessDateOf(remittance)),
              cashierOf(remittance),
              branchIds.length > 1 && remittance.shift.branchName,
            ]
              .filter(Boolean)
              .join(' · ')}
            rightColor={remittance.difference < 0 ? colors.danger : colors.textMuted}
            right={isBlind || remittance.difference === 0 ? undefined : differenceText(remittance.difference)}
            chip={<RemittanceChip {...remittance} />}
            last
          />
        )}
        empty={
          isFiltered
            ? { title: 'No remittances match these filters.' }
            : {
                title: 'No remittances yet',
                subtitle: 'A cashier hands over the cash of a shift on the Remittance tab.',
              }
        }
        onOpen={({ id }) => setOpenedId(id)}
        exported={
          isBlind
            ? undefined
            : {
                fileName: [businessName, branchName, 'remittances', filters.from, filters.to]
                  .filter(Boolean)
                  .join('-'),
                title: [businessName, branchName, 'Payment Remittance History'].filter(Boolean).join(' · '),
                columns: historyColumns,
              }
        }
        header={
          <FilterFields
            fields={isBlind ? FIELDS : [...FIELDS, DIFFERENCE_FIELD]}
            values={filters}
            onChange={setFilters}
          />
        }
      />
      {opened && isOwn ? (
        <RemittanceDetails
          remittance={opened}
          place={place}
          isBlind={isBlind}
          onDecide={canReview && canBeDecided(opened) ? () => setDecidedId(opened.id) : undefined}
          onClose={() => setOpenedId(undefined)}
        />
      ) : null}
      {opened && decidedId === opened.id && canBeDecided(opened) ? (
        <DecisionDialog remittance={opened} onClose={() => setDecidedId(undefined)} />
      ) : null}
    </>
  );
}
