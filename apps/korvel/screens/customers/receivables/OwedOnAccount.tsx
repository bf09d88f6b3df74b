import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { owedForQuotations } from '@/apps/korvel/services/hardware/quotations';
import { customerSummary } from '@/apps/korvel/services/quotations/receivables/customerHistory';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { KitListRow } from '@/ui/kit/KitListRow';

/** Shows what a customer owes in a trade that sells on account, and the way to it. */
export function OwedOnAccount({ branch, customerId }: { branch: BranchScope; customerId: string }) {
  const { vertical } = useBusinessWorkspace();
  const { value } = useLoaded({
    of: vertical.quotesOnPaper ? [branch, customerId] : undefined,
    domains: ['operations'],
    load: () => customerSummary(branch, customerId),
  });
  if (!value || (value.openReceivables === 0 && value.totalPaid === 0)) return null;
  const { openReceivables, overdueBalance } = value;
  return (
    <KitListRow
      title="Owed on account"
      subtitle={
        overdueBalance > 0
          ? fillText('{amount} overdue', { amount: formatPeso(overdueBalance) })
          : 'Statements and payments'
      }
      right={formatPeso(openReceivables)}
      rightColor={overdueBalance > 0 ? '#B91C1C' : undefined}
      onPress={() =>
        void pushRoute(`/korvel/reports?tab=statements&customerId=${encodeURIComponent(customerId)}`)
      }
    />
  );
}

/**
 * Shows what a customer owes a hardware store for goods that have left for a quotation and are not in the
 * utang.
 */
export function OwedForQuotations({ branch, customerId }: { branch: BranchScope; customerId: string }) {
  const { vertical } = useBusinessWorkspace();
  const { value: owed = 0 } = useLoaded({
    of: vertical.dailyWork === 'quotations' ? [branch, customerId] : undefined,
    domains: ['operations'],
    load: () => owedForQuotations(branch, customerId),
  });
  return owed > 0 ? (
    <KitListRow
      title="Owed for quotations"
      right={formatPeso(owed)}
      onPress={() => void pushRoute('/korvel/operations')}
    />
  ) : null;
}
