import { FigureCards } from '@/apps/korvel/components/reports/FigureCard';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { receiptsTable } from '@/apps/korvel/services/reports/reportTables';
import { formatPeso } from '@/platform/values/money';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import type { ReportTabProps } from './reportTabs';

/** What a hardware store asks beside its sales: dealers, deliveries, and what is still to come in. */
export function HardwareFigures({ branch, period, report, onOpen }: ReportTabProps) {
  const { vertical } = useBusinessWorkspace();
  const { value: credit } = useLoaded({
    of: vertical.sellsForProjects ? branch : undefined,
    domains: ['credit'],
    load: () => creditService.getSummary(branch.businessId, branch.branchId),
  });
  if (!vertical.sellsForProjects) return null;
  const { dealerSales, regularSales, fees, internalAddons, checksDue, clearedChecks, deliveries } =
    report.sales.hardware;
  const open = (title: string, part: string) => () => onOpen(receiptsTable(branch, period, title, part));
  return (
    <KitSectionCard title="Hardware & Roofing">
      <FigureCards
        figures={[
          { label: 'Regular Sales', value: formatPeso(regularSales) },
          {
            label: 'Dealer Sales',
            value: formatPeso(dealerSales),
            onPress: open('Dealer Sales', 'dealer'),
          },
          { label: 'Internal add-ons', value: formatPeso(internalAddons) },
          { label: 'Fees', value: formatPeso(fees), onPress: open('Fees', 'fees') },
          {
            label: 'Checks Due',
            value: formatPeso(checksDue),
            tone: checksDue > 0 ? 'warning' : undefined,
            onPress: open('Checks Due', 'owed:check'),
          },
          { label: 'Cleared Checks', value: formatPeso(clearedChecks) },
          {
            label: 'Deliveries',
            value: String(deliveries),
            onPress: open('Deliveries', 'deliveries'),
          },
          {
            label: 'Customer Balances',
            value: credit && formatPeso(credit.totalOutstanding),
            hint: 'All that customers owe today',
            onPress: () => void pushRoute('/korvel/credit'),
          },
        ]}
      />
    </KitSectionCard>
  );
}
