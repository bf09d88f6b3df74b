import { CompareBars } from '@/apps/korvel/components/charts/CompareBars';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { figuresOfBranches } from '@/apps/korvel/services/reports/figuresOf';
import { salesReportOf } from '@/apps/korvel/services/reports/salesReport';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { moduleColors } from '@/ui/tokens';
import type { ReportTabProps } from './reportTabs';

const OTHER = '#A17BE8';

/** The same days at all branches. The own one is as this device knows it, the others as the cloud does. */
export function BranchSales({ branch, period, report }: ReportTabProps) {
  const { value: others } = useLoaded({
    of: branch,
    by: period,
    domains: ['transactions'],
    async load() {
      const listed = await branchService.listBranches(branch.businessId);
      const away = listed.filter(({ id, status }) => id !== branch.branchId && status === 'active');
      if (away.length === 0) return [];
      const ids = away.map(({ id }) => id);
      const figures = await figuresOfBranches(branch.businessId, ids, period);
      return away.flatMap(({ id, branchName }) => {
        const told = figures.get(id);
        return told ? { label: branchName, value: salesReportOf(told, period).netSales, color: OTHER } : [];
      });
    },
  });
  if (!others || others.length === 0) return null;
  const own = { label: 'This branch', value: report.sales.netSales, color: moduleColors.reports.primary };
  const all = [own, ...others].sort((a, b) => b.value - a.value);
  return (
    <KitSectionCard title="Branches">
      <CompareBars parts={all} />
      <AppText translate={false} style={[atoms.bold, { textAlign: 'right', paddingTop: 8 }]}>
        {formatPeso(roundMoney(all.reduce((sum, { value }) => sum + value, 0)))}
      </AppText>
    </KitSectionCard>
  );
}
