import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';

// Stand-in: this screen is still being built.
export function BusinessBranchSelectionScreen(_props: { role: KorvelRole }) {
  return <NotAvailableYet title="Choosing a business and branch" />;
}
