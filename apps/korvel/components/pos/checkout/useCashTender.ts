import { useState } from 'react';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/records';
import { type Tender, tenderOf, writeAmount } from '@/apps/korvel/services/pos/cashTender';

export interface CashTender extends Tender {
  cashInput: string;
  setCashInput: (text: string) => void;
  setPreset: (amount: number) => void;
  setExact: () => void;
}

/** The cash that is being counted; another method starts anew. */
export function useCashTender(total: number, method: PaymentMethodKey, startsExact = false): CashTender {
  const start = startsExact ? total.toFixed(2) : '';
  const [typed, setTyped] = useState({ method, text: start });
  const cashInput = typed.method === method ? typed.text : start;
  if (typed.method !== method) setTyped({ method, text: start });
  const setCashInput = (text: string) => setTyped({ method, text });
  return {
    ...tenderOf(total, method, cashInput),
    cashInput,
    setCashInput,
    setPreset: (amount) => setCashInput(writeAmount(amount)),
    setExact: () => setCashInput(total.toFixed(2)),
  };
}
