import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { PurchaseOrderItem } from '@/apps/korvel/offline/purchasing/types';
import { nameOfLine } from '@/apps/korvel/services/purchasing/documents/paperWords';
import type { LineCosts } from '@/apps/korvel/services/purchasing/payPurchase';
import { countedUnit } from '@/platform/values/countedUnit';
import { fillText } from '@/platform/values/filledText';
import { readAmount } from '@/platform/values/money';
import { MoneyField } from '@/ui/forms/MoneyField';

interface CostsDialogProps {
  /** The goods of an order that came without a price. */
  items: readonly PurchaseOrderItem[];
  /** Goes on to the payment, which keeps them: whoever has mistyped one can turn back. */
  onTyped: (costs: LineCosts) => void;
  onClose: () => void;
}

/** Asks for what is on the supplier's receipt, before the order is paid or booked. */
export function CostsDialog({ items, onTyped, onClose }: CostsDialogProps) {
  const form = useForm<Record<string, string>>({
    start: Object.fromEntries(items.map(({ id }) => [id, ''])),
    check: (sums) =>
      Object.fromEntries(
        items.flatMap(({ id }) =>
          sums[id]?.trim() && readAmount(sums[id]) >= 0 ? [] : [[id, 'Enter an amount in pesos.']],
        ),
      ),
    async save(sums) {
      onTyped(Object.fromEntries(items.map(({ id }) => [id, readAmount(sums[id] ?? '')])));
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
      {items.map(({ id, orderedQty: quantity, unit, ...item }) => (
        <MoneyField
          key={id}
          required
          label={fillText('{product}: {quantity} {unit} in all', {
            product: nameOfLine(item),
            quantity,
            unit: countedUnit(quantity, unit),
          })}
          {...form.text(id)}
        />
      ))}
    </FormDialog>
  );
}
