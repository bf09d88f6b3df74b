import { useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { InventoryTransfer } from '@/apps/korvel/offline/inventory/transfers/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { buildTransferSlip } from '@/apps/korvel/services/inventory/transfers/transferSlip';
import { STORE_RIGHTS } from '@/apps/korvel/services/settings/settingsRights';
import { showsHtmlPages } from '@/platform/page/HtmlPage';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { NativeTransferSlipPreview } from './NativeTransferSlipPreview';
import { SlipDesign, type SlipDesignHandle } from './SlipDesign';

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
  const mayDesign = useCan(...STORE_RIGHTS);
  const [isDesigning, setIsDesigning] = useState(false);
  const design = useRef<SlipDesignHandle>(null);
  const { value: slip, again } = useLoaded({
    of: [transfer.id, branchId],
    by: transfer.updatedAt,
    load: () => buildTransferSlip(transfer, branchId, title, say),
  });
  if (!slip) return null;
  return (
    <HtmlDocumentPreviewModal
      visible
      title={title}
      html={slip.html}
      editable
      // Text that was typed in the transfer below the slip stays there.
      onClose={() => (design.current ? design.current.leave(onClose) : onClose())}
      nativePreview={
        showsHtmlPages
          ? undefined
          : (edits) => (
              <NativeTransferSlipPreview transfer={transfer} slip={slip} title={title} edits={edits} />
            )
      }
      toolbar={
        mayDesign && !isDesigning ? (
          <KitButton
            compact
            tone="quiet"
            label="Title, color and signatories"
            onPress={() => setIsDesigning(true)}
            style={styles.start}
          />
        ) : undefined
      }
      beside={
        isDesigning ? (
          <SlipDesign
            ref={design}
            scope={scope}
            onSaved={() => {
              setIsDesigning(false);
              again();
            }}
          />
        ) : undefined
      }
    />
  );
}

const styles = StyleSheet.create({ start: { alignSelf: 'flex-start' } });
