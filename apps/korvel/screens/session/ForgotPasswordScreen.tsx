import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

// Stand-in: this page is still being built.
export function ForgotPasswordScreen(_props: { loginPath?: string; productName?: string }) {
  return <PageNotAvailableYet title="Resetting a password" />;
}
