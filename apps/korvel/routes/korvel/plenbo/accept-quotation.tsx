import { OutsidePage } from '@/apps/korvel/components/shell/OutsidePage';

export default function AcceptQuotationRoute() {
  return <OutsidePage />;
}
