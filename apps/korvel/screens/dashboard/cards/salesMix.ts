import type { ChartPart } from '@/apps/korvel/components/charts/Ring';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import { roundMoney } from '@/platform/values/money';

const ROWS: ReadonlyArray<Omit<ChartPart, 'value'> & { methods: readonly PaymentMethodKey[] }> = [
  { label: 'Cash', color: '#2F7D79', methods: ['cash'] },
  { label: 'GCash / E-Wallet', color: '#1976D2', methods: ['gcash', 'maya'] },
  { label: 'Card', color: '#6A1B9A', methods: ['card'] },
  { label: 'QRPH', color: '#C2560A', methods: ['qrph'] },
];
/** All other ways to pay, with what is owed. */
export const OTHER = { label: 'Other', color: '#5D756B' };

/** How today's sales were paid. Every method stands in one of the rows, so that they add up to the total. */
export function salesMixOf(byMethod: Partial<Record<PaymentMethodKey, number>>): ChartPart[] {
  const sumOf = (methods: readonly PaymentMethodKey[]) =>
    roundMoney(methods.reduce((sum, method) => sum + (byMethod[method] ?? 0), 0));
  const named = ROWS.flatMap(({ methods }) => methods);
  const others = (Object.keys(byMethod) as PaymentMethodKey[]).filter((method) => !named.includes(method));
  return [
    ...ROWS.map(({ methods, ...row }) => ({ ...row, value: sumOf(methods) })),
    { ...OTHER, value: sumOf(others) },
  ];
}
