import type { SalePart } from '@/apps/korvel/offline/sales/salePart';

const found = require.context('..', true, /\/\w+SalePart\.ts$/);

/** Everything that goes with a sale, a void and a refund, as it is declared beside each domain. */
export const saleParts: readonly SalePart[] = found
  .keys()
  .sort()
  .flatMap((file) => Object.values(found(file) as Record<string, SalePart>));
