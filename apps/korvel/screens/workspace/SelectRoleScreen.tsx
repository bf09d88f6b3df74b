import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

// Stand-in: this page is still being built.
export function RoleSelectScreen() {
  return <PageNotAvailableYet title="Choosing a role" />;
}
