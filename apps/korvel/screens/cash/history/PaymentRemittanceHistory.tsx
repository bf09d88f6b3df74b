import { useState } from 'react';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Remittance } from '@/apps/korvel/offline/cash/types';
import { branchesWithRemittances, refreshRemittances } from '@/apps/korvel/services/cash/otherBranches';
import { priceColumn } from '@/apps/korvel/services/printing/exportTable';
import {
  businessDateOf,
  cashierOf,
  type DocumentPlace,
  historyColumns,
  labelStatus,
  remittedAmount,
} from '@/apps/korvel/services/remittance/remittanceDocuments';
import {
  getRemittance,
  type ListedRemittance,
  listCashiers,
  pageRemittances,
  type RemittanceFilters,
} from '@/apps/korvel/services/remittance/remittanceHistory';
import { canBeDecided } from '@/apps/korvel/services/remittance/reviewRemittance';
import { dayText } from '@/platform/values/businessDate';
import { formatPeso } from '@/platform/values/money';
import { KitListRow } from '@/ui/kit/KitListRow';
import { colors } from '@/ui/tokens';
import { DecisionDialog } from './DecisionDialog';
import { ALL, firstFilters, historyFields } from './historyFilters';
import { RemittanceChip } from './RemittanceChip';
import { RemittanceDetails } from './RemittanceDetails';

const DOMAINS = ['cashbox', 'reports'];

const differenceText = (difference: number): string =>
  `${difference > 0 ? '+' : ''}${formatPeso(difference)}`;

const columnsFor = (
  isBlind: boolean,
  hasBranches: boolean,
): ReadonlyArray<RecordColumn<ListedRemittance>> => [
  {
    title: 'Date',
    value: businessDateOf,
    text: (remittance) => dayText(businessDateOf(remittance)),
    share: 2,
  },
  { title: 'Cashier', value: cashierOf, share: 2 },
  ...(hasBranches ? [{ title: 'Branch', value: ({ shift }: Remittance) => shift.branchName, share: 2 }] : []),
  priceColumn('Remitted', remittedAmount, { share: 2 }),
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

const unlessAll = <Key extends string>(key: string): Key | undefined =>
  key === ALL || key === '' ? undefined : (key as Key);

export interface PaymentRemittanceHistoryProps extends DocumentPlace {
  businessId: string;
  branchId: string;
  /** Only the hand-overs of this cashier. */
  cashierId?: string;
  /** Leaves out what should have been there. */
  isBlind: boolean;
  canReview: boolean;
  /** A link, or the hand-over that was just made. */
  highlightId?: string;
  openReview?: boolean;
  /** Shows only the hand-overs that wait for a decision, however old they are. */
  onlyPending?: boolean;
  /** The branch's records don't come to this device by themselves. */
  isElsewhere?: boolean;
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
  onlyPending = false,
  isElsewhere = false,
}: PaymentRemittanceHistoryProps) {
  const place = { businessName, branchName };
  const [start] = useState(() => firstFilters(onlyPending));
  const [filters, setFilters] = useState(start);
  const [openedId, setOpenedId] = useState(highlightId);
  // Once: a decision that is being made stays as it is, whatever arrives meanwhile.
  const [decidedId, setDecidedId] = useState(openReview && canReview ? highlightId : undefined);
  const filter: RemittanceFilters = {
    cashierId: cashierId ?? unlessAll(filters.cashier),
    search: filters.search,
    from: unlessAll(filters.from),
    to: unlessAll(filters.to),
    status: unlessAll(filters.status),
    difference: unlessAll(filters.difference),
    destination: unlessAll(filters.destination),
  };
  const { value: branchIds = [branchId] } = useLoaded({
    of: { businessId, branchId, cashierId },
    domains: isElsewhere ? DOMAINS : undefined,
    async load() {
      // Cashiers see their own branch alone.
      if (cashierId !== undefined) return [branchId];
      const visible = await branchesWithRemittances(businessId, branchId);
      // Hand-overs that are on the device are shown meanwhile, and stay when there is no network.
      void refreshRemittances(businessId, isElsewhere ? visible : visible.slice(1)).catch(() => undefined);
      return visible;
    },
  });
  const found = useRecordPages({
    of: { businessId, branchIds, cashierId },
    by: filters,
    domains: DOMAINS,
    page: (after, limit) => pageRemittances({ businessId, branchIds }, filter, { after, limit }),
  });
  // The opened hand-over may be one that the filters leave out, or that has yet to come from the cloud.
  const { value: opened } = useLoaded({
    of: openedId && { businessId, openedId },
    domains: DOMAINS,
    load: async () => (openedId ? getRemittance(businessId, openedId) : undefined),
  });
  const isOwn = !cashierId || opened?.shift.cashierId === cashierId;
  const { value: cashiers = [] } = useLoaded({
    of: { businessId, branchIds, cashierId },
    domains: DOMAINS,
    load: async () => (cashierId === undefined ? listCashiers(businessId, branchIds) : undefined),
  });
  /** A link may lead further back than the list does: whoever has read it finds it there. */
  function close(remittance: Remittance) {
    const day = businessDateOf(remittance);
    if (day < filters.from) setFilters({ ...filters, from: day });
    setOpenedId(undefined);
  }
  const isFiltered = JSON.stringify(filters) !== JSON.stringify(firstFilters(false));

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
                title: 'No remittances in the last 30 days.',
                subtitle: 'A cashier hands over the cash of a shift under Hand Over Cash.',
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
        filters={{ fields: historyFields(cashiers, !isBlind), values: filters, onChange: setFilters }}
      />
      {opened && isOwn ? (
        <RemittanceDetails
          remittance={opened}
          place={place}
          isBlind={isBlind}
          onDecide={canReview && canBeDecided(opened) ? () => setDecidedId(opened.id) : undefined}
          onClose={() => close(opened)}
        />
      ) : null}
      {opened && decidedId === opened.id && canBeDecided(opened) ? (
        <DecisionDialog remittance={opened} onClose={() => setDecidedId(undefined)} />
      ) : null}
    </>
  );
}
