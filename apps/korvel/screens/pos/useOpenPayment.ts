import { useState } from 'react';
import { newPaymentEntry, type PaymentEntry } from '@/apps/korvel/services/pos/payments/paymentEntry';

/** How the customer at the counter pays. It outlives a closed sheet, and the next customer starts anew. */
export function useOpenPayment(sale: string | undefined) {
  const [held, setHeld] = useState<{ sale?: string; entry: PaymentEntry }>({
    sale,
    entry: newPaymentEntry(),
  });
  if (held.sale !== sale) setHeld({ sale, entry: newPaymentEntry() });
  return {
    entry: held.entry,
    enter: (fields: Partial<PaymentEntry>) =>
      setHeld((before) => ({ ...before, entry: { ...before.entry, ...fields } })),
  };
}
