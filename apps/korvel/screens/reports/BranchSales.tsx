import { View } from 'react-native';
import { CompareBars } from '@/apps/korvel/components/charts/CompareBars';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBranchName } from '@/apps/korvel/components/workspace/useBranchName';
import { figuresOfBranches } from '@/apps/korvel/services/reports/figuresOf';
import { salesReportOf } from '@/apps/korvel/services/reports/salesReport';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { moduleColors } from '@/ui/tokens';
import type { ReportTabProps } from './reportTabs';

const OTHER = '#A17BE8';

/** The same days at all branches. The own one is as this device knows it, the others as the cloud does. */
export function BranchSales({ branch, period, report }: ReportTabProps) {
  const { value, state } = useLoaded({
    of: branch,
    by: period,
    domains: ['transactions'],
    async load() {
      const [listed, ever] = await Promise.all([
        branchService.listBranches(branch.businessId),
        branchService.listBranchesEver(branch.businessId),
      ]);
      const here = ever.find(({ id }) => id === branch.branchId)?.branchName;
      const open = new Set(listed.map(({ id }) => id));
      const away = ever.filter(({ id }) => id !== branch.branchId);
      if (away.length === 0) return { here, others: [] };
      const ids = away.map(({ id }) => id);
      const figures = await figuresOfBranches(branch.businessId, ids, period);
      const others = away.flatMap(({ id, branchName }) => {
        const told = figures.get(id);
        const value = told ? salesReportOf(told, period).netSales : 0;
        // A closed branch shows for as long as it had sold something.
        return told && (value !== 0 || open.has(id)) ? { label: branchName, value, color: OTHER } : [];
      });
      return { here, others };
    },
  });
  const branchName = useBranchName();
  // The card's place is kept while the cloud adds up: the rest of the page would jump away under one's
  // finger.
  if (!value && branchName && state === 'loading') {
    return (
      <KitSectionCard title="Branches">
        <View style={{ minHeight: 120, justifyContent: 'center' }}>
          <LoadingSpinner />
        </View>
      </KitSectionCard>
    );
  }
  if (!value || value.others.length === 0) return null;
  const { here, others } = value;
  const own = {
    label: here ?? 'This branch',
    value: report.sales.netSales,
    color: moduleColors.reports.primary,
  };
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
