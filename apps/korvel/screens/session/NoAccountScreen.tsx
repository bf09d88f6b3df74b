import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

// Stand-in: this page is still being built.
export function NoAccountFoundScreen(_props: { email?: string }) {
  return <PageNotAvailableYet title="Choosing a workspace" />;
}
