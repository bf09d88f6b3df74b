import { goodsText, shortNumber } from '@/apps/korvel/components/sales/soldText';
import {
  displayNumberOf,
  type TransactionLedgerEntry,
} from '@/apps/korvel/services/sales/rules/transactionLedger';
import { formatPeso } from '@/platform/values/money';
import { nearTimeText } from '@/platform/values/timeTexts';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors } from '@/ui/tokens';
import { entryDetails } from './entryDetails';
import {
  EntryChip,
  isReturned,
  isTakenBack,
  lookOfEntry,
  RemittanceChip,
  SyncBadge,
  wayOfEntry,
} from './entryLook';

/** What the till took, or with a minus what it gave back. */
export const entryAmount = (entry: TransactionLedgerEntry): string =>
  `${isTakenBack(entry) ? '−' : ''}${formatPeso(entry.total)}`;

/** A sale or refund in a list of cards. */
export function EntryRow({ entry }: { entry: TransactionLedgerEntry }) {
  const say = useVisibleText();
  const { icon: Icon, primary, soft } = lookOfEntry(entry);
  const isBack = isTakenBack(entry);
  return (
    <KitListRow
      last
      translate={false}
      icon={<Icon size={18} color={primary} />}
      iconBg={soft}
      title={goodsText(entry.items) || say(wayOfEntry(entry))}
      subtitle={[
        nearTimeText(entry.createdAt),
        isBack ? undefined : say(wayOfEntry(entry)),
        `#${shortNumber(displayNumberOf(entry))}`,
      ]
        .filter(Boolean)
        .join(' · ')}
      meta={entryDetails(entry, say)}
      right={entryAmount(entry)}
      rightColor={isBack ? colors.warning : undefined}
      rightSub={<SyncBadge entry={entry} />}
      chip={
        isBack || isReturned(entry) ? (
          <EntryChip entry={entry} />
        ) : (
          <RemittanceChip isRemitted={entry.isRemitted} />
        )
      }
    />
  );
}
