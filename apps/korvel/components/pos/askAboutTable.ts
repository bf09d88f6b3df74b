import { isOfPerson } from '@/apps/korvel/services/pos/cart/checkoutCharges';
import type { PosCartView } from '@/apps/korvel/services/pos/cart/posCart';
import type { BillAtTable } from '@/apps/korvel/services/preparation/tablesTaken';
import { showDialog } from '@/platform/device/dialogs';
import { fillText, joinSentences } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

type NewOrder = Pick<PosCartView, 'discount' | 'discountTotal'>;

/** What the guests were told to be off their order, and what will not be off the bill that it joins. */
function endingDiscount({ discount, discountTotal }: NewOrder, { hasDiscount }: BillAtTable) {
  if (isOfPerson(discount)) return 'If you add it, choose the discount for their card again when they pay.';
  if (!hasDiscount || discountTotal === 0) return undefined;
  const amount = formatPeso(discountTotal);
  return fillText('If you add it, the {amount} off this order ends: that bill has a discount of its own.', {
    amount,
  });
}

/** Undefined: neither, what is to be sent stays where it is. `order`: it is no bill yet, and may join that one. */
export const askAboutTable = (bill: BillAtTable, order?: NewOrder): Promise<'join' | 'own' | undefined> =>
  showDialog<'join' | 'own' | undefined>({
    title: fillText('Table {table} has an open bill of {amount}', {
      table: bill.table,
      amount: formatPeso(bill.balance),
    }),
    message: order
      ? joinSentences([
          'Add this to it, or open a bill of its own for other guests at the same table.',
          endingDiscount(order, bill),
        ])
      : 'Both bills stay open at this table: have both paid before the guests leave.',
    choices: [
      ...(order ? [{ label: 'Add to it', value: 'join' as const }] : []),
      { label: order ? 'A bill of its own' : 'Keep two bills', value: 'own' },
      { label: 'Cancel', value: undefined, style: 'cancel' },
    ],
    dismissValue: undefined,
  });
