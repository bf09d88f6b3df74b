import { OutsidePage } from '@/apps/korvel/components/shell/OutsidePage';

export default function LoyaltyCheckRoute() {
  return <OutsidePage />;
}
