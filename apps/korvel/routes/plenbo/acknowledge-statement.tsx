import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function AcknowledgeStatementRoute() {
  return <PageNotAvailableYet title="Acknowledging a statement" />;
}
