import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

// Stand-in: this page is still being built.
export function OwnerOnboardingScreen(_props: { initialVertical?: BusinessVerticalId }) {
  return <PageNotAvailableYet title="Creating a business" />;
}
