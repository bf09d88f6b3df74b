import type { CreditAccount } from '@/apps/korvel/offline/customers/types';
import { dueStatusOf } from '@/apps/korvel/services/customers/creditRules';
import { fillText } from '@/platform/values/filledText';
import type { KitStatusChipProps } from '@/ui/kit/KitStatusChip';

/** How a debt stands against its due date, as a chip says it. */
export function dueChipOf(account: Pick<CreditAccount, 'balance' | 'dueDate'>): KitStatusChipProps {
  const status = dueStatusOf(account);
  switch (status.key) {
    case 'none':
      return { label: 'No balance', tone: 'neutral' };
    case 'overpaid':
      return { label: 'Paid too much', tone: 'info' };
    case 'current':
      return { label: 'Current', tone: 'success' };
    case 'soon':
      return {
        label:
          status.days === 0
            ? 'Due today'
            : fillText(status.days === 1 ? 'Due in {days} day' : 'Due in {days} days', { days: status.days }),
        tone: 'warning',
      };
    case 'overdue':
      return {
        label: fillText(status.days === 1 ? '{days} day late' : '{days} days late', { days: status.days }),
        tone: 'danger',
      };
  }
}

export const isLate = (account: Pick<CreditAccount, 'balance' | 'dueDate'>): boolean =>
  dueStatusOf(account).key === 'overdue';
