import Table from 'lucide-react-native/icons/table-2';
import { FigureCards } from '@/apps/korvel/components/reports/FigureCard';
import { LinkRow } from '@/apps/korvel/components/reports/LinkRow';
import { PAYMENT_ROWS } from '@/apps/korvel/services/reports/paymentRows';
import { methodsTable } from '@/apps/korvel/services/reports/shortTables';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { MethodShares } from './MethodShares';
import { PaperMoney } from './PaperMoney';
import type { ReportTabProps } from './reportTabs';

export function PaymentsTab(props: ReportTabProps) {
  const { salesByMethod: paid, grossSales } = props.report.sales;
  const digital = roundMoney(paid.gcash + paid.maya + paid.qrph);
  const top = PAYMENT_ROWS.reduce((most, row) => (paid[row.key] > paid[most.key] ? row : most));
  return (
    <>
      <FigureCards
        figures={[
          { label: 'Total Tendered', value: formatPeso(grossSales) },
          { label: 'Top Method', value: formatPeso(paid[top.key]), hint: top.label },
          { label: 'Cash', value: formatPeso(paid.cash), hint: 'Drawer cash sales' },
          { label: 'Digital', value: formatPeso(digital), hint: 'GCash, Maya, QRPH' },
          { label: 'Utang', value: formatPeso(paid.utang), hint: 'Sold on utang in these days' },
        ]}
      />
      <KitSectionCard
        title="Sales by Payment Method"
        subtitle="Tender mix by amount and share for the selected period."
      >
        <MethodShares {...props} />
      </KitSectionCard>
      <KitSectionCard padded={false}>
        <LinkRow
          isFirst
          icon={Table}
          title="Payment Method Table"
          subtitle="Exact totals by tender type."
          onPress={() => props.onOpen(methodsTable(props.report.sales))}
        />
      </KitSectionCard>
      <PaperMoney {...props} />
    </>
  );
}
