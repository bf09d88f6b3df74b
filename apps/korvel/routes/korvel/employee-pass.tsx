import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function EmployeePassRoute() {
  return <PageNotAvailableYet title="The employee pass" />;
}
