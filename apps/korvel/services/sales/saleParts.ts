import type { SalePart } from '@/apps/korvel/offline/sales/salePart';

const found = require.context('..', true, /\/\w+SalePart\.ts$/);

/** What goes with every sale, void and refund, as it is declared beside each domain. */
export const saleParts: readonly SalePart[] = found
  .keys()
  .sort()
  .flatMap((file) => Object.values(found(file) as Record<string, SalePart>));
