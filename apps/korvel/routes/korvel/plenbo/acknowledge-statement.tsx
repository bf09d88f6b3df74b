import { OutsidePage } from '@/apps/korvel/components/shell/OutsidePage';

export default function AcknowledgeStatementRoute() {
  return <OutsidePage />;
}
