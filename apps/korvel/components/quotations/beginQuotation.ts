import { pushRoute } from '@/apps/korvel/components/shell/openRoute';

/** For whoever stands before the customer. */
export const beginQuotation = (customerId: string): Promise<void> =>
  pushRoute(`/korvel/pos?mode=quotation&openBuilder=1&customerId=${encodeURIComponent(customerId)}`);
