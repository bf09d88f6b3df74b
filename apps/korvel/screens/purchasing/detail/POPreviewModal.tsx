import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import type { PurchaseOrder } from '@/apps/korvel/offline/purchasing/types';
import { consolidatePurchaseOrderItems } from '@/apps/korvel/services/purchasing/documents/consolidatedLines';
import { exportPurchaseOrderXlsx } from '@/apps/korvel/services/purchasing/documents/orderExports';
import {
  type OrderPaper,
  purchaseOrderDocumentHtml,
} from '@/apps/korvel/services/purchasing/documents/orderPaper';
import { nameOfLine } from '@/apps/korvel/services/purchasing/documents/paperWords';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { Allocation } from './Allocation';
import { printSlips } from './printSlip';

const COPIES = [
  { key: 'store', label: 'With customer allocation & remarks' },
  { key: 'supplier', label: 'Clean supplier copy' },
] as const;

/** The order on A4, for the store or for its supplier. */
export function POPreviewModal({
  po,
  look,
  mayManage,
  onClose,
}: {
  po: PurchaseOrder;
  look: OrderPaper;
  mayManage: boolean;
  onClose: () => void;
}) {
  const [copy, setCopy] = useState<(typeof COPIES)[number]['key']>('store');
  const { action, act } = useAction<'xlsx'>(sayFailure('Excel export failed'));
  const paper = { ...look, withAllocations: copy === 'store' };
  const promised = po.items.flatMap((item) =>
    (item.customerAllocations ?? [])
      .filter(({ status }) => status !== 'cancelled')
      .map((allocation) => ({ item, allocation })),
  );
  return (
    <HtmlDocumentPreviewModal
      visible
      editable
      shareEnabled
      title={po.poNumber}
      html={purchaseOrderDocumentHtml(po, paper)}
      onClose={onClose}
      beside={
        copy === 'store' && promised.length > 0
          ? promised.map(({ item, allocation }) => (
              <View key={`${allocation.id}:${po.updatedAt}`} style={styles.promised}>
                <AppText translate={false} variant="caption">
                  {nameOfLine(item)}
                </AppText>
                <Allocation po={po} item={item} allocation={allocation} mayManage={mayManage} />
              </View>
            ))
          : null
      }
      toolbar={
        <View style={styles.toolbar}>
          <View style={styles.copies}>
            <SegmentedChoice name="Copy" choices={COPIES} chosen={copy} onChoose={setCopy} />
          </View>
          <KitButton
            compact
            tone="secondary"
            label="Thermal Print"
            onPress={() => void printSlips([{ ...po, items: consolidatePurchaseOrderItems(po.items) }])}
          />
          <KitButton
            compact
            tone="secondary"
            label="Export XLSX"
            busy={action !== null}
            onPress={() => act('xlsx', () => exportPurchaseOrderXlsx(po, paper))}
          />
        </View>
      }
    />
  );
}

const styles = StyleSheet.create({
  toolbar: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.sm,
  },
  promised: { gap: 2 },
  copies: { flexGrow: 1, flexShrink: 1, flexBasis: 320 },
});
