import { useState } from 'react';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { QuantityRow } from '@/apps/korvel/components/orders/QuantityRow';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { isExpired } from '@/apps/korvel/offline/inventory/inventoryExpiry';
import { isStockKnown } from '@/apps/korvel/offline/inventory/stockCounts';
import { levelsOf, shareGoods } from '@/apps/korvel/offline/inventory/stockLedger';
import type { AdvanceOrder } from '@/apps/korvel/services/orders/advanceOrder';
import type { FulfillmentDetails } from '@/apps/korvel/services/orders/advanceOrderFulfillment';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { readAmount } from '@/platform/values/money';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { TextField } from '@/ui/forms/TextField';

interface ReleaseDialogProps {
  order: Pick<AdvanceOrder, 'orderNumber' | 'customerName' | 'lines' | 'released'>;
  status: 'picked_up' | 'out_for_delivery' | 'delivered';
  release: (details: FulfillmentDetails) => Promise<unknown>;
  onClose: () => void;
}

const TITLES = {
  picked_up: 'Hand over goods',
  out_for_delivery: 'Send for delivery',
  delivered: 'Delivered',
} as const;

/** Who takes the goods, and how much of them leaves this time: all that is left, unless somebody says less. */
export function ReleaseDialog({ order, status, release, onClose }: ReleaseDialogProps) {
  const leaves = status !== 'delivered';
  const lines = order.lines.flatMap((line) => {
    const left = line.quantity - (order.released[line.id] ?? 0);
    return leaves && line.status !== 'cancelled' && left > 1e-6 ? [{ ...line, left }] : [];
  });
  const { businessId, branchId } = useBusinessWorkspace();
  const { value: levels = [] } = useLoaded({
    of: { businessId, branchId, goods: lines.map(({ id }) => id).join() },
    domains: ['inventory'],
    load: () => levelsOf({ businessId, branchId }, lines),
  });
  // The state holds only what was typed: another counter may change the order, or hand out some of it, while
  // this is open.
  const [typed, setTyped] = useState<Readonly<Record<string, string>>>({});
  const quantityOf = ({ id, left }: (typeof lines)[number]) => typed[id] ?? writeQuantity(left);
  /** The count may be wrong and the goods on the lorry, so it is only said. */
  function warningOf(line: (typeof lines)[number]) {
    const { quantity, baseQuantity = quantity, productId, variantId, roofing, unit, batchId } = line;
    const level = levels.find((each) => each.productId === productId && each.variantId === variantId);
    if (!level || !isStockKnown(level)) return undefined;
    const leaving = readAmount(quantityOf(line));
    const stock = Math.max(0, (level.quantity * quantity) / baseQuantity);
    if (leaving <= stock + 1e-6) {
      const [goods] = shareGoods(level, [{ batchId, quantity: (leaving * baseQuantity) / quantity }]);
      const expired = goods?.find(({ expiryDate }) => isExpired(expiryDate));
      return expired && fillText('Expired {date}', { date: dayText(expired.expiryDate) });
    }
    return fillText('{stock} {unit} in stock', {
      stock: writeQuantity(roofing ? Math.floor(stock) : stock),
      unit: roofing ? 'pcs' : unit || 'pc',
    });
  }
  const form = useForm({
    start: { claimedBy: status === 'out_for_delivery' ? '' : order.customerName },
    check: ({ claimedBy }) => ({
      claimedBy:
        status === 'out_for_delivery' || claimedBy.trim()
          ? undefined
          : 'Enter the person receiving the order.',
    }),
    save: ({ claimedBy }) =>
      release({
        claimedBy,
        ...(leaves && {
          quantities: Object.fromEntries(lines.map((line) => [line.id, readAmount(quantityOf(line))])),
        }),
      }),
    onSaved: onClose,
    failedTitle: 'The goods were not released',
  });
  return (
    <FormDialog
      form={form}
      title={TITLES[status]}
      subtitle={order.orderNumber}
      saveLabel={TITLES[status]}
      onClose={onClose}
    >
      {lines.map((line) => (
        <QuantityRow
          key={line.id}
          line={line}
          there="{quantity} {unit} left"
          quantity={line.left}
          typed={quantityOf(line)}
          warning={warningOf(line)}
          onChange={(text) => setTyped({ ...typed, [line.id]: text })}
        />
      ))}
      <TextField
        label={status === 'out_for_delivery' ? 'Driver (optional)' : 'Received by'}
        autoCapitalize="words"
        {...form.text('claimedBy')}
      />
    </FormDialog>
  );
}
