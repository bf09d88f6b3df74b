import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { AmountRow, HIDDEN_AMOUNT } from '@/apps/korvel/components/pos/AmountRow';
import { goodsText, shortNumber } from '@/apps/korvel/components/sales/soldText';
import { usePageName } from '@/apps/korvel/components/shell/usePageName';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { sumsOf } from '@/apps/korvel/offline/figures/figures';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import { returnedItems } from '@/apps/korvel/services/sales/rules/transactionLedger';
import { pageRefunds } from '@/apps/korvel/services/sales/saleLists';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { nearTimeText } from '@/platform/values/timeTexts';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';

type ListedRefund = TransactionRefund & { sale?: SaleTransaction };

const kindOf = ({ refundType }: ListedRefund) => (refundType === 'full' ? 'Full refund' : 'Partial refund');

const receiptOf = ({ sale, transactionId }: ListedRefund) =>
  sale?.receiptNumber || sale?.transactionNumber || transactionId;

const columnsFor = (isBlind: boolean): ReadonlyArray<RecordColumn<ListedRefund>> => {
  const money = (amount: number) => (isBlind ? HIDDEN_AMOUNT : formatPeso(amount));
  return [
    {
      title: 'Goods',
      value: ({ sale, ...refund }) => goodsText(returnedItems(refund, sale)),
      share: 3,
    },
    {
      title: 'Amount',
      value: ({ amount }) => amount,
      text: ({ amount }) => `−${money(amount)}`,
      isNumber: true,
      inCard: 'right',
      share: 2,
    },
    {
      title: 'Time',
      value: ({ createdAt }) => createdAt,
      text: ({ createdAt }) => nearTimeText(createdAt),
      share: 2,
    },
    {
      title: 'Receipt',
      value: receiptOf,
      text: (refund) => `#${shortNumber(receiptOf(refund))}`,
    },
    { title: 'Customer', value: ({ sale }) => sale?.customerName, share: 2 },
    {
      title: 'Paid back in',
      value: ({ tenderAllocations }) =>
        tenderAllocations
          .map(({ method, amount }) => `${paymentMethodLabel(method)} ${money(amount)}`)
          .join(' + '),
      share: 2,
    },
    { title: 'Kind', value: kindOf, isWord: true, share: 2 },
    { title: 'Reason', value: ({ reason }) => reason, share: 2 },
  ];
};

export interface RefundsTabProps {
  businessId: string;
  branchId: string;
  isBlind: boolean;
}

/** Lists what customers got back. Cash among it is missing in the drawer that paid it. */
export function RefundsTab({ businessId, branchId, isBlind }: RefundsTabProps) {
  const branch = { businessId, branchId };
  const nameOf = usePageName();
  const found = useRecordPages<ListedRefund>({
    of: branch,
    domains: ['transactions'],
    async page(after, limit) {
      const { records, next } = await pageRefunds(branch, { after, limit });
      const ids = records.map(({ transactionId }) => transactionId);
      const sales = new Map((await salesLedger.getMany(branch, ids)).map((sale) => [sale.id, sale]));
      return {
        next,
        records: records.map((refund) => ({ ...refund, sale: sales.get(refund.transactionId) })),
      };
    },
  });
  const { value: total = 0, state } = useLoaded({
    of: branch,
    domains: ['transactions'],
    load: async () => (await sumsOf(branch, {}, ['refunds'])).get('refunds')?.amount,
  });
  return (
    <RecordList
      found={found}
      columns={columnsFor(isBlind)}
      empty={{
        title: 'No refunds recorded for this branch.',
        subtitle: fillText('Refunds are made from a sale under {page}.', {
          page: nameOf('/korvel/transactions'),
        }),
      }}
      header={
        total || state === 'loading' ? (
          <KitSectionCard>
            <AmountRow label="Total refunded" amount={total} isHidden={isBlind || !total} />
          </KitSectionCard>
        ) : null
      }
      exported={isBlind ? undefined : { fileName: 'refunds', title: 'Refunds' }}
    />
  );
}
