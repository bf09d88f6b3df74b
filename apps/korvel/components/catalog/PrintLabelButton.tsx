import Printer from 'lucide-react-native/icons/printer';
import { useState } from 'react';
import { BarcodePrintDialog, type LoadedPaper } from '@/apps/korvel/components/printing/BarcodePrintDialog';
import type { LabelPaper } from '@/apps/korvel/services/printing/labels/barcodeLabels';
import { notify, showDialog } from '@/platform/device/dialogs';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const papers: Readonly<Record<LoadedPaper, LabelPaper>> = {
  '58mm': 'thermal_58mm',
  '80mm': 'thermal_80mm',
  A4: 'a4',
};

export interface PrintLabelButtonProps {
  barcode: string;
  productName: string;
  size?: string;
  /** Gives the product a barcode where it has none yet. */
  onMissing?: () => Promise<string>;
}

/** Labels of one product: how many, on which paper. */
export function PrintLabelButton({ barcode, productName, size, onMissing }: PrintLabelButtonProps) {
  const [quantity, setQuantity] = useState(0);
  const { action, act } = useAction<'print'>();

  async function ask() {
    const chosen = await showDialog({
      title: 'Print barcode labels',
      message: 'Choose label quantity.',
      choices: [
        { label: 'Cancel', value: 0, style: 'cancel' },
        ...[1, 5, 10].map((count) => ({ label: String(count), value: count })),
      ],
      dismissValue: 0,
    });
    setQuantity(chosen);
  }

  const print = (paper: LoadedPaper) =>
    act('print', async () => {
      setQuantity(0);
      try {
        const { printCode128LabelsByPaper } = await import(
          '@/apps/korvel/services/printing/labels/labelPrinting'
        );
        const item = {
          value: barcode.trim() || ((await onMissing?.()) ?? ''),
          productName: productName.trim() || 'Product',
          size: size?.trim() || undefined,
          quantity,
        };
        await printCode128LabelsByPaper({ items: [item], paper: papers[paper] });
      } catch (error) {
        await notify(
          'Label not printed',
          error instanceof Error && error.message ? error.message : 'Check the printer and try again.',
        );
      }
    });

  return (
    <>
      <KitButton
        compact
        tone="quiet"
        label={barcode.trim() ? 'Print label' : 'Generate & print'}
        icon={<Printer size={16} color={colors.brand} />}
        busy={action === 'print'}
        onPress={ask}
      />
      <BarcodePrintDialog
        visible={quantity > 0}
        productName={productName}
        onClose={() => setQuantity(0)}
        onPrint={print}
      />
    </>
  );
}
