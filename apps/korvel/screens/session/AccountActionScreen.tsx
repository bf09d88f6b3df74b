import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

// Stand-in: this page is still being built.
export function KorvelAuthActionScreen(_props: {
  mode: 'invite' | 'forgot' | 'reset' | 'verify';
  prefillInvitationId?: string;
  prefillEmail?: string;
}) {
  return <PageNotAvailableYet title="This account page" />;
}
