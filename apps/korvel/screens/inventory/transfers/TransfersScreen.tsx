import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { KorvelRole } from '@/apps/korvel/offline/session/types';
import { InventoryTransferInbox, type InventoryTransferInboxProps } from './InventoryTransferInbox';

export interface TransfersScreenProps extends Pick<InventoryTransferInboxProps, 'opens'> {
  role: KorvelRole;
}

export function TransfersScreen({ role, opens }: TransfersScreenProps) {
  const { businessId, branchId } = useBusinessWorkspace();
  return (
    <KorvelShell
      role={role}
      subtitle="What your branches send each other, and what is on its way."
      fillHeight
      showHeader
      preferCompactSidebar
      learnModuleId="inventory"
    >
      <InventoryTransferInbox key={branchId} scope={{ businessId, branchId }} opens={opens} />
    </KorvelShell>
  );
}
