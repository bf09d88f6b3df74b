import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { DistributionWorkspacePanel } from './DistributionWorkspacePanel';

export function DistributionScreen() {
  const { businessId, branchId } = useBusinessWorkspace();
  return (
    <KorvelShell subtitle="What other stores order from you" fillHeight showHeader>
      <DistributionWorkspacePanel key={branchId} branch={{ businessId, branchId }} />
    </KorvelShell>
  );
}
