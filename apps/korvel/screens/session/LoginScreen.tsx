import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

// Stand-in: this page is still being built.
export function KorvelLoginScreen(_props: { expectedVertical?: string }) {
  return <PageNotAvailableYet title="Signing in" />;
}
