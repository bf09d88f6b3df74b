import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { PurchaseOrder, PurchaseOrderItem } from '@/apps/korvel/offline/purchasing/types';
import { purchaseOrderService } from '@/apps/korvel/services/purchasing/purchaseOrderService';
import { countedUnit } from '@/platform/values/countedUnit';
import { fillText } from '@/platform/values/filledText';
import { readAmount } from '@/platform/values/money';
import { MoneyField } from '@/ui/forms/MoneyField';

interface CostsDialogProps {
  po: PurchaseOrder;
  /** The goods of it that came without a price. */
  items: readonly PurchaseOrderItem[];
  /** Goes on with the order, whose total is known now. */
  onSaved: (priced: PurchaseOrder) => void;
  onClose: () => void;
}

/** Asks for what is on the supplier's receipt, before the order is paid or booked. */
export function CostsDialog({ po, items, onSaved, onClose }: CostsDialogProps) {
  const form = useForm<Record<string, string>>({
    start: Object.fromEntries(items.map(({ id }) => [id, ''])),
    check: (sums) =>
      Object.fromEntries(
        items.flatMap(({ id }) =>
          sums[id]?.trim() && readAmount(sums[id]) >= 0 ? [] : [[id, 'Enter an amount in pesos.']],
        ),
      ),
    async save(sums) {
      const typed = items.map(({ id }) => [id, readAmount(sums[id] ?? '')]);
      onSaved(await purchaseOrderService.enterCosts(po.id, Object.fromEntries(typed)));
    },
  });
  return (
    <FormDialog
      form={form}
      title="What did it cost?"
      subtitle="These goods came without a price."
      saveLabel="Continue"
      onClose={onClose}
    >
      {items.map(({ id, productName, orderedQty: quantity, unit }) => (
        <MoneyField
          key={id}
          required
          label={fillText('{product}: {quantity} {unit} in all', {
            product: productName,
            quantity,
            unit: countedUnit(quantity, unit),
          })}
          {...form.text(id)}
        />
      ))}
    </FormDialog>
  );
}
