import { useState } from 'react';
import { BarcodePrintDialog, type LoadedPaper } from '@/apps/korvel/components/printing/BarcodePrintDialog';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { TextField } from '@/ui/forms/TextField';
import { useVisibleText } from '@/ui/language/useVisibleText';

type Labelled = Pick<InventoryRow, 'name' | 'size' | 'modelNumber' | 'barcode' | 'sku'>;

const papers = { '58mm': 'thermal_58mm', '80mm': 'thermal_80mm', A4: 'a4' } as const;

const MOST = 100;

/** Labels for the shelf: first which paper is loaded, then they are printed. */
export function usePrintedLabels() {
  const [items, setItems] = useState<readonly Labelled[]>();
  const [first] = items ?? [];
  const say = useVisibleText();
  const [count, setCount] = useState('1');
  // So many labels at most as a roll can do: a slip of the finger prints no thousand.
  const quantity = Math.min(MOST, Math.max(1, Number(count) || 1));

  async function print(paper: LoadedPaper) {
    setItems(undefined);
    const labels = (items ?? []).flatMap(({ name, modelNumber, size = modelNumber, barcode, sku }) => {
      const value = barcode?.trim() || sku?.trim();
      return value ? [{ value, productName: name, size, quantity }] : [];
    });
    if (labels.length === 0) {
      await notify('No printable codes', 'The selected products do not have a barcode or SKU yet.');
      return;
    }
    try {
      const { printCode128LabelsByPaper } = await import(
        '@/apps/korvel/services/printing/labels/labelPrinting'
      );
      await printCode128LabelsByPaper({ items: labels, paper: papers[paper] });
    } catch (error) {
      await notify('Barcode printing failed', sanitizeError(error));
    }
  }

  return {
    askForPaper: setItems,
    dialog: (
      <BarcodePrintDialog
        visible={items !== undefined}
        productName={
          items && items.length > 1 ? say(fillText('{count} items', { count: items.length })) : first?.name
        }
        onClose={() => setItems(undefined)}
        onPrint={(paper) => void print(paper)}
      >
        <TextField
          label="Labels of each product"
          inputMode="numeric"
          maxLength={3}
          value={count}
          onChangeText={(typed) => setCount(typed.replace(/\D/g, ''))}
          onBlur={() => setCount(String(quantity))}
        />
      </BarcodePrintDialog>
    ),
  };
}
