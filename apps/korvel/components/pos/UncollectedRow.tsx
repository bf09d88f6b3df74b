import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { type SalesSummary, uncollectedOf } from '@/apps/korvel/services/sales/saleLists';
import { AmountRow } from './AmountRow';

interface UncollectedRowProps {
  day: Pick<SalesSummary, 'totalRevenue' | 'byPaymentMethod'>;
  isHidden?: boolean;
}

/** What a day's sales have yet to bring in. A check without a date has its own row, as money that is there. */
export function UncollectedRow({ day, isHidden }: UncollectedRowProps) {
  const { vertical } = useBusinessWorkspace();
  const amount = uncollectedOf(day);
  return amount === 0 ? null : (
    <AmountRow
      label={vertical.takesDatedChecks ? 'Sold on utang or by check' : 'Sold on utang'}
      amount={amount}
      isHidden={isHidden}
    />
  );
}
