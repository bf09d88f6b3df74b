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
export function useCashTender(total: number, method: PaymentMethodKey): CashTender {
  const [typed, setTyped] = useState({ method, text: '' });
  const cashInput = typed.method === method ? typed.text : '';
  if (typed.method !== method) setTyped({ method, text: '' });
  const setCashInput = (text: string) => setTyped({ method, text });
  return {
    ...tenderOf(total, method, cashInput),
    cashInput,
    setCashInput,
    setPreset: (amount) => setCashInput(writeAmount(amount)),
    setExact: () => setCashInput(total.toFixed(2)),
  };
}
