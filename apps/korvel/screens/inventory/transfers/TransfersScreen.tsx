import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { InventoryTransferInbox, type InventoryTransferInboxProps } from './InventoryTransferInbox';

export function TransfersScreen({ opens }: Pick<InventoryTransferInboxProps, 'opens'>) {
  const { businessId, branchId } = useBusinessWorkspace();
  return (
    <KorvelShell
      subtitle="What your branches send each other, and what is on its way."
      fillHeight
      showHeader
      learnModuleId="inventory"
    >
      <InventoryTransferInbox key={branchId} scope={{ businessId, branchId }} opens={opens} />
    </KorvelShell>
  );
}
