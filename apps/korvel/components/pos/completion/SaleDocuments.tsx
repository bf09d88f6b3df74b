import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { openSaleDocument, saleDocumentsFor } from '@/apps/korvel/services/hardware/orderDocuments';
import type { SaleDocumentKind } from '@/apps/korvel/services/hardware/saleDocumentLines';
import { orderReferenceOf } from '@/apps/korvel/services/printing/saleReceipt';
import { notify } from '@/platform/device/dialogs';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { HardwareDetailIcon } from '@/ui/icons/HardwareDetailIcon';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { PanelFrame } from './PanelFrame';

interface SaleDocumentsProps {
  /** One, or all that were paid at once. */
  sales: readonly SaleTransaction[];
  onClose: () => void;
}

/** The papers of a hardware sale. */
export const SaleDocuments = ({ sales, onClose }: SaleDocumentsProps) => (
  <PanelFrame
    title="Dastro Documents"
    subtitle="Generate a styled PDF from this completed payment."
    closeName="Close documents"
    onClose={onClose}
  >
    {sales.map((sale) => (
      <View key={sale.id} style={atoms.gapSm}>
        {sales.length > 1 ? (
          <AppText translate={false} style={atoms.semibold}>
            {orderReferenceOf(sale)}
          </AppText>
        ) : null}
        <SaleDocumentCards sale={sale} />
      </View>
    ))}
  </PanelFrame>
);

/** Offers the documents of a sale. Each opens in the preview, where it is corrected and printed. */
export function SaleDocumentCards({ sale }: { sale: SaleTransaction }) {
  const say = useVisibleText();
  const [open, setOpen] = useState<{ title: string; html: string }>();
  const { action, act } = useAction<SaleDocumentKind>((error) =>
    notify('Document unavailable', (error instanceof Error && error.message) || 'Try again.'),
  );
  const { value: documents = [] } = useLoaded({ of: sale, load: () => saleDocumentsFor(sale) });
  return (
    <View style={atoms.wrap}>
      {documents.map(({ kind, label }) => (
        <Tappable
          key={kind}
          aria-label={`${say(label)}, ${say('preview and edit')}`}
          disabled={action !== null}
          onPress={() =>
            act(kind, async () => setOpen({ title: label, html: await openSaleDocument(sale, kind) }))
          }
          style={styles.card}
        >
          <HardwareDetailIcon kind={kind} />
          <View style={atoms.fill}>
            <AppText numberOfLines={1} style={atoms.semibold}>
              {label}
            </AppText>
            <AppText muted variant="caption">
              Preview & Edit
            </AppText>
          </View>
          <HardwareDetailIcon kind="chevronRight" size={16} />
        </Tappable>
      ))}
      {open ? (
        <HtmlDocumentPreviewModal visible editable {...open} onClose={() => setOpen(undefined)} />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flexGrow: 1,
    flexBasis: 220,
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
});
