import { FigureCards } from '@/apps/korvel/components/reports/FigureCard';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { hardwareStanding, hardwareTable } from '@/apps/korvel/services/reports/hardwareReport';
import { receiptsTable } from '@/apps/korvel/services/reports/reportTables';
import { formatPeso } from '@/platform/values/money';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { moneyText, unlessNone } from './figureTexts';
import type { ReportTabProps } from './reportTabs';

/** Shows what a hardware store asks beside its sales: dealers, deliveries, and what is still to come in. */
export function HardwareFigures({ branch, period, report, onOpen }: ReportTabProps) {
  const { vertical } = useBusinessWorkspace();
  const { value: standing } = useLoaded({
    of: vertical.sellsForProjects ? branch : undefined,
    by: period,
    domains: ['credit', 'operations'],
    load: () => hardwareStanding(branch, period),
  });
  if (!vertical.sellsForProjects) return null;
  const { hardware } = report.sales;
  const open = (title: string, part: string) => () => onOpen(receiptsTable(branch, period, title, part));
  return (
    <KitSectionCard
      title="Hardware & Roofing"
      subtitle="Sales, internal pricing, receivables, advance orders, and deliveries from the existing transaction and order ledgers."
      actionLabel="View & export"
      onAction={standing && (() => onOpen(hardwareTable(report.sales, standing)))}
    >
      <FigureCards
        figures={[
          { label: 'Regular Sales', value: formatPeso(hardware.regularSales) },
          {
            label: 'Dealer Sales',
            value: formatPeso(hardware.dealerSales),
            onPress: open('Dealer Sales', 'dealer'),
          },
          { label: 'Internal add-ons', value: formatPeso(hardware.internalAddons) },
          {
            label: 'Trucking charges',
            value: formatPeso(hardware.truckingCharges),
            onPress: open('Trucking charges', 'trucking'),
          },
          {
            label: 'Installation charges',
            value: formatPeso(hardware.installationCharges),
            onPress: open('Installation charges', 'installation'),
          },
          {
            label: 'COD Due',
            value: moneyText(standing?.codDue),
            hint: 'Yet to be delivered',
            tone: unlessNone(standing?.codDue, 'warning'),
            onPress: () => void pushRoute('/korvel/pos?workspace=tables&parkedTab=advance'),
          },
          {
            label: 'Checks Due',
            value: formatPeso(hardware.checksDue),
            tone: unlessNone(hardware.checksDue, 'warning'),
            onPress: open('Checks Due', 'owed:check'),
          },
          { label: 'Cleared Checks', value: formatPeso(hardware.clearedChecks) },
          {
            label: 'Deliveries',
            value: String(hardware.deliveries),
            onPress: open('Deliveries', 'deliveries'),
          },
          {
            label: 'Customer Balances',
            value: moneyText(standing?.customerBalances),
            hint: 'All that customers owe today',
            tone: unlessNone(standing?.customerBalances, 'danger'),
            onPress: () => void pushRoute('/korvel/credit'),
          },
        ]}
      />
    </KitSectionCard>
  );
}
