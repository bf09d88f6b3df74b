import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import { readAmount, roundMoney } from '@/platform/values/money';

export const CASH_KEYS = [
  ['7', '8', '9', '+20', '+200'],
  ['4', '5', '6', '+50', '+500'],
  ['1', '2', '3', '+100', '+1000'],
  ['0', '00', '.', 'clear', 'back'],
] as const;

export type CashKey = (typeof CASH_KEYS)[number][number];

const MOST = 9_999_999;

/** The amount after a key: bills add up as they are handed over. */
export function pressCashKey(text: string, key: CashKey): string {
  if (key === 'clear') return '';
  if (key === 'back') return text.slice(0, -1);
  if (key.startsWith('+')) return String(Math.min(MOST, roundMoney((readAmount(text) || 0) + Number(key))));
  if (key === '.') return text.includes('.') ? text : `${text || '0'}.`;
  if (/\.\d\d$/.test(text) || text.replace('.', '').length >= String(MOST).length) return text;
  const typed = text === '0' ? key : text + key;
  return typed.replace(/(\.\d\d)\d+$/, '$1').slice(0, text.includes('.') ? undefined : String(MOST).length);
}

export interface Tender {
  tendered: number;
  /** Negative when the money does not reach. */
  change: number;
  insufficient: boolean;
  canConfirm: boolean;
}

/** Works out what the customer handed over and gets back, in whole centavos on both sides. */
export function tenderOf(total: number, method: PaymentMethodKey, text: string): Tender {
  const due = roundMoney(total);
  const tendered = method === 'cash' ? roundMoney(readAmount(text) || 0) : due;
  const change = roundMoney(tendered - due);
  return { tendered, change, insufficient: text !== '' && change < 0, canConfirm: change >= 0 };
}
