import { useState } from 'react';
import { View } from 'react-native';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import type { PurchaseOrder } from '@/apps/korvel/offline/purchasing/records';
import {
  type OrderPaper,
  purchaseOrderDocumentHtml,
} from '@/apps/korvel/services/purchasing/documents/orderPaper';
import { spacing } from '@/ui/tokens';

const COPIES = [
  { key: 'store', label: 'With customer allocations' },
  { key: 'supplier', label: 'Supplier copy' },
] as const;

/** The order on A4, for the store or for its supplier. */
export function POPreviewModal({
  po,
  look,
  onClose,
}: {
  po: PurchaseOrder;
  look: OrderPaper;
  onClose: () => void;
}) {
  const [copy, setCopy] = useState<(typeof COPIES)[number]['key']>('store');
  return (
    <HtmlDocumentPreviewModal
      visible
      editable
      shareEnabled
      title={po.poNumber}
      html={purchaseOrderDocumentHtml(po, { ...look, withAllocations: copy === 'store' })}
      onClose={onClose}
      toolbar={
        <View style={{ padding: spacing.sm }}>
          <SegmentedChoice name="Copy" choices={COPIES} chosen={copy} onChoose={setCopy} />
        </View>
      }
    />
  );
}
