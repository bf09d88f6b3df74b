import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

// Stand-in: the texts are still being written.
export function LegalScreen({ type }: { type: 'privacy' | 'terms' }) {
  return <PageNotAvailableYet title={type === 'privacy' ? 'Privacy Policy' : 'Terms of Service'} />;
}
