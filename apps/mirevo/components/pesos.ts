import { formatPeso } from '@/platform/values/money';

/** "₱1,250", and "₱950.50" where there are centavos: rounded rows would not add up to their sum. */
export const pesos = (amount: number): string => formatPeso(amount).replace(/\.00$/, '');
