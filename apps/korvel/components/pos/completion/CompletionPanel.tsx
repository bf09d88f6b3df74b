import { useState } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { getBranchReceiptProfile } from '@/apps/korvel/services/workspace/businessProfile';
import type { CompletionPanelProps } from './CompletedSale';
import { CompletedSale, salesOf } from './CompletedSale';
import { ReceiptPreview } from './ReceiptPreview';
import { SaleDocuments } from './SaleDocuments';
import { VoidSale } from './VoidSale';

type View = 'sale' | 'receipt' | 'documents' | 'void';

/** A sale that has just been stored, and what can still be done with it. */
export function CompletionPanel(props: CompletionPanelProps) {
  const { tx, beside, onVoid } = props;
  const { businessId, branchId } = useBusinessWorkspace();
  const [view, setView] = useState<View>('sale');
  const { value: profile } = useLoaded({
    of: [businessId, branchId],
    domains: ['settings'],
    load: () => getBranchReceiptProfile(businessId, branchId),
  });
  const backToSale = () => setView('sale');

  switch (view) {
    case 'receipt':
      return <ReceiptPreview sales={salesOf(props)} profile={profile} onClose={backToSale} />;
    case 'documents':
      return <SaleDocuments sales={salesOf(props)} onClose={backToSale} />;
    case 'void':
      return <VoidSale sale={tx} beside={beside} onVoid={onVoid} onVoided={backToSale} onBack={backToSale} />;
    default:
      return <CompletedSale {...props} onOpen={setView} />;
  }
}
