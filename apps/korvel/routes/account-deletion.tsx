import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function AccountDeletionRoute() {
  return <PageNotAvailableYet title="Deleting the account" />;
}
