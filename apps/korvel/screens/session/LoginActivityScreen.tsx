import { NotAvailableYet } from '@/apps/korvel/components/shell/NotAvailableYet';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';

// Stand-in: this screen is still being built.
export function LoginActivityScreen(_props: { role: KorvelRole }) {
  return <NotAvailableYet title="Login Activity" />;
}
