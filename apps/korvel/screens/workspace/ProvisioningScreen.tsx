import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

// Stand-in: this page is still being built.
export function ProvisioningScreen() {
  return <PageNotAvailableYet title="Setting up the workspace" />;
}
