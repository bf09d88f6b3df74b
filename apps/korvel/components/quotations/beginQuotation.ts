import { pushRoute } from '@/apps/korvel/components/shell/openRoute';

/** Opens a new quotation for the customer whose page somebody looks at. */
export const beginQuotation = (customerId: string): Promise<void> =>
  pushRoute(`/korvel/pos?mode=quotation&openBuilder=1&customerId=${encodeURIComponent(customerId)}`);
