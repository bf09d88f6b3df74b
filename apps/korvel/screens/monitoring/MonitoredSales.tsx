import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { FigureCards } from '@/apps/korvel/components/reports/FigureCard';
import { goodsText } from '@/apps/korvel/components/sales/soldText';
import { useBusinessDay } from '@/apps/korvel/components/sync/useBusinessDay';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isReturned, stateOfEntry } from '@/apps/korvel/screens/sales/entryLook';
import { pageMonitoredSales } from '@/apps/korvel/services/monitoring/monitoredSales';
import { figuresOf, figuresOfBranches } from '@/apps/korvel/services/reports/figuresOf';
import {
  type PeriodChoice,
  type PeriodKey,
  periodOfChoice,
} from '@/apps/korvel/services/reports/reportPeriods';
import { salesReportOf } from '@/apps/korvel/services/reports/salesReport';
import { formatPeso } from '@/platform/values/money';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { DateInput } from '@/ui/forms/DateInput';
import { InlineSelect } from '@/ui/forms/InlineSelect';
import { SideBySide } from '@/ui/forms/SideBySide';
import { spacing } from '@/ui/tokens';
import { ReceiptDialog } from './ReceiptDialog';

const PERIODS = [
  { key: 'today', label: 'Today' },
  { key: '7d', label: '7 Days' },
  { key: 'month', label: 'This Month' },
  { key: 'custom', label: 'Custom' },
];

const isVoided = ({ status }: SaleTransaction) => status === 'voided';

const COLUMNS: ReadonlyArray<RecordColumn<SaleTransaction>> = [
  {
    title: 'Items',
    value: ({ items, receiptNumber }) => goodsText(items) || receiptNumber,
    share: 3,
  },
  { title: 'Time', value: ({ createdAt }) => nearTimeText(createdAt), share: 2 },
  {
    title: 'Payment',
    value: ({ payments }) =>
      [...new Set(payments.map(({ method }) => sayOnPaper(paymentMethodLabel(method))))].join(', '),
  },
  { title: 'Cashier', value: ({ cashierName }) => cashierName },
  {
    title: 'Status',
    value: (sale) => {
      const entry = { ...sale, ledgerEntryKind: 'sale' } as const;
      return isReturned(entry) ? sayOnPaper(stateOfEntry(entry).label) : undefined;
    },
  },
  {
    title: 'Total',
    value: ({ total }) => total,
    text: (sale) => (isVoided(sale) ? `VOID ${formatPeso(-sale.total)}` : formatPeso(sale.total)),
    isNumber: true,
    inCard: 'right',
  },
];

export interface MonitoredSalesProps {
  branch: BranchScope;
  branchName: string;
  /** The branch's records are on this device. */
  isHere: boolean;
}

/** The receipts of a branch as they come in. */
export function MonitoredSales({ branch, branchName, isHere }: MonitoredSalesProps) {
  const [choice, setChoice] = useState<PeriodChoice>({ key: 'today', from: '', until: '' });
  const [opened, setOpened] = useState<SaleTransaction>();
  const period = periodOfChoice(choice, useBusinessDay());
  const found = useRecordPages<SaleTransaction>({
    of: branch,
    by: period,
    domains: ['transactions'],
    page: (after, limit) => pageMonitoredSales(branch, period, { after, limit, isHere }),
  });
  const { value: sums } = useLoaded({
    of: branch,
    by: period,
    domains: ['transactions'],
    async load() {
      const figures = isHere
        ? await figuresOf(branch, period)
        : (await figuresOfBranches(branch.businessId, [branch.branchId], period)).get(branch.branchId);
      return figures && salesReportOf(figures, period);
    },
  });
  return (
    <View style={atoms.gapSm}>
      <View style={styles.head}>
        <AppText muted style={[atoms.fill, atoms.semibold]}>
          Transactions
        </AppText>
        <InlineSelect
          options={PERIODS}
          selectedKey={choice.key}
          minWidth={120}
          onSelect={(key) => setChoice({ ...period, key: key as PeriodKey })}
        />
      </View>
      {choice.key === 'custom' ? (
        <SideBySide>
          <DateInput
            compact
            value={choice.from}
            placeholder="From date"
            onChange={(from) => setChoice({ ...choice, from })}
          />
          <DateInput
            compact
            value={choice.until}
            placeholder="To date"
            onChange={(until) => setChoice({ ...choice, until })}
          />
        </SideBySide>
      ) : null}
      <FigureCards
        figures={[
          {
            label: 'Completed',
            value: sums && String(sums.transactionCount),
            hint: 'Voids excluded',
          },
          { label: 'Net sales', value: sums && formatPeso(sums.netSales) },
          {
            label: 'Voided',
            value: sums && String(sums.voidCount),
            tone: sums?.voidCount ? 'danger' : undefined,
          },
          {
            label: 'Refunds',
            value: sums && formatPeso(sums.refundAmount),
            tone: sums?.refundAmount ? 'warning' : undefined,
          },
        ]}
      />
      <RecordList
        found={found}
        columns={COLUMNS}
        pageSize={10}
        onOpen={setOpened}
        empty={{ title: 'No sales in these days.' }}
      />
      {opened ? (
        <ReceiptDialog sale={opened} branchName={branchName} onClose={() => setOpened(undefined)} />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: spacing.md, paddingHorizontal: 4 },
});
