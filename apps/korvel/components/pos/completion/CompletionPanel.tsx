import { useState } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { getBranchReceiptProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { notify } from '@/platform/dialogs';
import { useAction } from '@/ui/useAction';
import { CompletedSale } from './CompletedSale';
import { ManagerPinView } from './ManagerPinView';
import { ReceiptPreview } from './ReceiptPreview';
import { SaleDocuments } from './SaleDocuments';
import { VoidSaleForm } from './VoidSaleForm';

export interface CompletionPanelProps {
  tx: SaleTransaction;
  tendered: number;
  change: number;
  role: KorvelRole;
  /** How the printer and the drawer did. */
  hardwareStatus?: string | null;
  onPrintKitchenSlip?: () => Promise<unknown>;
  onNewSale: () => void;
  onVoid: (reason: string, authorizedBy: string) => Promise<unknown>;
}

type View = 'sale' | 'receipt' | 'documents' | 'void' | 'pin';

/** A sale that has just been stored, and what can still be done with it. */
export function CompletionPanel(props: CompletionPanelProps) {
  const { tx, tendered, change, role, onVoid } = props;
  const { businessId, branchId } = useBusinessWorkspace();
  const [view, setView] = useState<View>('sale');
  const [reason, setReason] = useState('');
  const { action, act } = useAction<'void'>();
  const isVoiding = action !== null;
  const { value: profile } = useLoaded({
    of: [businessId, branchId],
    domains: ['settings'],
    load: () => getBranchReceiptProfile(businessId, branchId),
  });
  const backToSale = () => setView('sale');

  const voidSale = (authorizedBy: string) =>
    act('void', async () => {
      try {
        await onVoid(reason.trim(), authorizedBy);
        backToSale();
      } catch {
        await notify('Error', 'Failed to void transaction.');
      }
    });

  switch (view) {
    case 'receipt':
      return (
        <ReceiptPreview
          sale={tx}
          profile={profile}
          tendered={tendered}
          change={change}
          onClose={backToSale}
        />
      );
    case 'documents':
      return <SaleDocuments sale={tx} role={role} profile={profile} onClose={backToSale} />;
    case 'void':
      return (
        <VoidSaleForm
          sale={tx}
          reason={reason}
          onReason={setReason}
          isVoiding={isVoiding}
          onContinue={() => setView('pin')}
          onClose={backToSale}
        />
      );
    case 'pin':
      return (
        <ManagerPinView
          sale={tx}
          reason={reason}
          isVoiding={isVoiding}
          onAuthorized={voidSale}
          onBack={() => setView('void')}
        />
      );
    default:
      return <CompletedSale {...props} onOpen={setView} />;
  }
}
