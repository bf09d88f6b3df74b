import { CashierSwitcherModal } from '@/apps/korvel/components/pos/CashierSwitcherModal';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { getAssignedPosCashier } from '@/apps/korvel/services/pos/assignedPosCashier';

interface ReceiptCashierProps {
  scope: BranchScope;
  visible: boolean;
  onClose: () => void;
}

/** Whose name the next receipts bear, when the next shift takes over a till that stays signed in. */
export function ReceiptCashier({ scope, visible, onClose }: ReceiptCashierProps) {
  const session = useVerifiedKorvelSession();
  const { value: assigned, again } = useLoaded({ of: scope, load: getAssignedPosCashier });
  return (
    <CashierSwitcherModal
      visible={visible}
      businessId={scope.businessId}
      branchId={scope.branchId}
      currentCashier={assigned?.name ?? session?.firstName ?? 'Cashier'}
      onClose={onClose}
      onSwitched={async () => again()}
    />
  );
}
