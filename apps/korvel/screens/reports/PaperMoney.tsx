import { FigureCards } from '@/apps/korvel/components/reports/FigureCard';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { paperMoney } from '@/apps/korvel/services/quotations/receivables/paperMoney';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { moneyText, unlessNone } from './figureTexts';
import type { ReportTabProps } from './reportTabs';

const openReceivables = () => void pushRoute('/korvel/customers?tab=receivables');

/** Shows the money of a trade that quotes on paper: its customers pay the office, and no till counts that. */
export function PaperMoney({ branch, period }: Pick<ReportTabProps, 'branch' | 'period'>) {
  const { quotesOnPaper } = useBusinessWorkspace().vertical;
  const { value: money } = useLoaded({
    of: quotesOnPaper ? branch : undefined,
    by: period,
    domains: ['operations'],
    load: () => paperMoney(branch, period),
  });
  if (!quotesOnPaper) return null;
  return (
    <KitSectionCard title="Quotations" subtitle="Paid to the office, beside the sales of the tills.">
      <FigureCards
        figures={[
          { label: 'Collected', value: moneyText(money?.collected), onPress: openReceivables },
          { label: 'Still owed', value: moneyText(money?.owed), hint: 'Today', onPress: openReceivables },
          {
            label: 'Overdue',
            value: moneyText(money?.late),
            tone: unlessNone(money?.late, 'danger'),
            onPress: openReceivables,
          },
        ]}
      />
    </KitSectionCard>
  );
}
