import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/records';
import { roundMoney } from '@/platform/money';

/** The amount that a text begins with; 0 where it begins with none. "1,500" is typed and pasted, too. */
export const readAmount = (text: string): number => {
  const [number = ''] = /^\s*[\d,]*\.?\d*/.exec(text) ?? [];
  return Number(number.replaceAll(',', '')) || 0;
};

/** As a person would type it: 100, 12.50. */
export const writeAmount = (amount: number): string => amount.toFixed(2).replace(/\.00$/, '');

export interface Tender {
  tendered: number;
  /** Negative when the money does not reach. */
  change: number;
  insufficient: boolean;
  canConfirm: boolean;
}

/** What the customer handed over and gets back, in whole centavos on both sides. */
export function tenderOf(total: number, method: PaymentMethodKey, text: string): Tender {
  const due = roundMoney(total);
  const tendered = method === 'cash' ? roundMoney(readAmount(text)) : due;
  const change = roundMoney(tendered - due);
  return { tendered, change, insufficient: text !== '' && change < 0, canConfirm: change >= 0 };
}
