import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { InventoryTransfer } from '@/apps/korvel/offline/inventory/transfers/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { buildTransferSlip, keepSlipWords } from '@/apps/korvel/services/inventory/transfers/transferSlip';
import { showsHtmlPages } from '@/platform/page/HtmlPage';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { NativeTransferSlipPreview } from './NativeTransferSlipPreview';

interface TransferSlipPreviewProps {
  transfer: InventoryTransfer;
  scope: BranchScope;
  onClose: () => void;
}

/** The slip of a transfer, before it is printed. */
export function TransferSlipPreview({ transfer, scope, onClose }: TransferSlipPreviewProps) {
  const { branchId } = scope;
  const title = transfer.kind === 'order_request' ? 'Product Request' : 'Transfer Slip';
  const say = useVisibleText();
  const { value: slip } = useLoaded({
    of: [transfer.id, branchId],
    by: transfer.updatedAt,
    load: () => buildTransferSlip(transfer, branchId, title, say),
  });
  if (!slip) return null;
  function close() {
    if (slip) void keepSlipWords(transfer, branchId, slip.html).catch(() => {});
    onClose();
  }
  return (
    <HtmlDocumentPreviewModal
      visible
      title={title}
      html={slip.html}
      editable
      onClose={close}
      nativePreview={
        showsHtmlPages ? undefined : (
          <NativeTransferSlipPreview transfer={transfer} slip={slip} title={title} />
        )
      }
    />
  );
}
