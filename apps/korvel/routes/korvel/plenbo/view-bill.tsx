import { OutsidePage } from '@/apps/korvel/components/shell/OutsidePage';

export default function ViewBillRoute() {
  return <OutsidePage />;
}
