import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { KorvelRole } from '@/apps/korvel/offline/session/types';
import { DistributionWorkspacePanel } from './DistributionWorkspacePanel';

export function DistributionScreen({ role }: { role: KorvelRole }) {
  const { businessId, branchId } = useBusinessWorkspace();
  return (
    <KorvelShell role={role} subtitle="What other stores order from you" fillHeight showHeader>
      <DistributionWorkspacePanel key={branchId} branch={{ businessId, branchId }} />
    </KorvelShell>
  );
}
