import { AmountRow } from '@/apps/korvel/components/pos/AmountRow';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { saleTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import { UncollectedRow } from '@/apps/korvel/components/pos/UncollectedRow';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { PAYMENT_METHOD_DEFINITIONS } from '@/apps/korvel/offline/pos/paymentMethods';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { summaryOfCashier } from '@/apps/korvel/services/pos/shiftSummary';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { PanelSection } from './PanelSection';

interface ShiftSummaryProps {
  scope: BranchScope;
  userId?: string;
  onClose: () => void;
}

/** The cashier's own day, from the same sales that the remittance counts. */
export function ShiftSummary({ scope, userId, onClose }: ShiftSummaryProps) {
  const { value: day } = useLoaded({
    of: [scope, userId],
    domains: ['transactions'],
    load: () => summaryOfCashier(scope, userId),
  });
  return (
    <PanelFrame
      title="Shift Summary for the Day"
      subtitle={
        day &&
        fillText('{date} · Cashier: {name}', {
          date: saleTimeText(`${day.businessDate}T12:00:00+08:00`)[0] ?? '',
          name: day.cashierName ?? '',
        })
      }
      onClose={onClose}
    >
      {day ? (
        <>
          <PanelSection title="Sales">
            <AppText muted>{fillText('Transactions: {count}', { count: day.transactionCount })}</AppText>
            <AmountRow label="Gross Sales" amount={day.sold} />
            <AmountRow label="Refunds" amount={day.refunds} tone="less" />
            <AmountRow label="Left after refunds" amount={day.totalRevenue} tone="total" />
            {day.serviceChargeTotal > 0 ? (
              <AmountRow label="Service Charge in it" amount={day.serviceChargeTotal} />
            ) : null}
          </PanelSection>
          <PanelSection title="By Payment Method">
            {PAYMENT_METHOD_DEFINITIONS.map(({ key, label }) => {
              const amount = key === 'utang' ? 0 : day.byPaymentMethod[key];
              return amount ? <AmountRow key={key} label={label} amount={amount} /> : null;
            })}
            <UncollectedRow day={day} />
          </PanelSection>
        </>
      ) : (
        <LoadingSpinner />
      )}
    </PanelFrame>
  );
}
