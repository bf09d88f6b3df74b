import type { BillAtTable } from '@/apps/korvel/services/preparation/tablesTaken';
import { showDialog } from '@/platform/device/dialogs';
import { fillText, joinSentences } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

/**
 * Undefined: neither, what is to be sent stays where it is. `mayJoin`: it is no bill yet. `hasCard`: its discount is that of somebody's card,
 * and joins no bill of others.
 */
export const askAboutTable = (
  { table, balance }: BillAtTable,
  { mayJoin, hasCard = false }: { mayJoin: boolean; hasCard?: boolean },
): Promise<'join' | 'own' | undefined> =>
  showDialog<'join' | 'own' | undefined>({
    title: fillText('Table {table} has an open bill of {amount}', { table, amount: formatPeso(balance) }),
    message: mayJoin
      ? joinSentences([
          'Add this to it, or open a bill of its own for other guests at the same table.',
          hasCard ? 'If you add it, choose the discount for their card again when they pay.' : undefined,
        ])
      : 'Both bills stay open at this table: have both paid before the guests leave.',
    choices: [
      ...(mayJoin ? [{ label: 'Add to it', value: 'join' as const }] : []),
      { label: mayJoin ? 'A bill of its own' : 'Keep two bills', value: 'own' },
      { label: 'Cancel', value: undefined, style: 'cancel' },
    ],
    dismissValue: undefined,
  });
