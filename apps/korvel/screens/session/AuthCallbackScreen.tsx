import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

// Stand-in: this page is still being built.
export function AuthCallbackScreen() {
  return <PageNotAvailableYet title="Signing in with Google" />;
}
