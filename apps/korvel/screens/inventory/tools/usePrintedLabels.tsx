import { useState } from 'react';
import { BarcodePrintDialog, type LoadedPaper } from '@/apps/korvel/components/printing/BarcodePrintDialog';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { ownCode } from '@/apps/korvel/offline/catalog/productCodes';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { fillMissingCodes } from '@/apps/korvel/services/inventory/fillMissingCodes';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { confirm, notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { TextField } from '@/ui/forms/TextField';
import { useVisibleText } from '@/ui/language/useVisibleText';

const codeOf = (item: InventoryRow) => ownCode(item, 'barcode') ?? ownCode(item, 'sku');

const papers = { '58mm': 'thermal_58mm', '80mm': 'thermal_80mm', A4: 'a4' } as const;

const MOST = 100;

/** Labels for the shelf: goods get the codes that they lack, then they are printed on the paper that is loaded. */
export function usePrintedLabels(scope: BranchScope) {
  const mayEdit = useCan('products.edit');
  const [items, setItems] = useState<readonly InventoryRow[]>();
  const [first] = items ?? [];
  const say = useVisibleText();
  const [count, setCount] = useState('1');
  // So many labels at most as a roll can do: a slip of the finger prints no thousand.
  const quantity = Math.min(MOST, Math.max(1, Number(count) || 1));

  async function printLabelsOf(ids: readonly string[]) {
    try {
      const found = await inventoryRepository.getMany(scope, ids);
      const bare = found.filter((item) => !codeOf(item));
      const areAllBare = bare.length === found.length;
      const makesCodes =
        mayEdit &&
        bare.length > 0 &&
        (await confirm({
          title: 'Make the missing codes?',
          message: fillText('Without SKU and barcode: {count}. A label needs one of them.', {
            count: bare.length,
          }),
          confirmLabel: 'Make codes',
          cancelLabel: areAllBare ? 'Cancel' : 'Leave them out',
        }));
      if (makesCodes) {
        await fillMissingCodes(
          scope,
          bare.map(({ id }) => id),
        );
        setItems(await inventoryRepository.getMany(scope, ids));
      } else if (!areAllBare) {
        setItems(found.filter(codeOf));
      } else if (!mayEdit) {
        await notify('No printable codes', 'The selected products do not have a barcode or SKU yet.');
      }
    } catch (error) {
      await notify('Barcode not generated', sanitizeError(error));
    }
  }

  async function print(paper: LoadedPaper) {
    setItems(undefined);
    const labels = (items ?? []).flatMap((item) => {
      const { name, modelNumber, size = modelNumber } = item;
      const value = codeOf(item);
      return value ? [{ value, productName: name, size, quantity }] : [];
    });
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
    printLabelsOf,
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
