import { goodsText, shortNumber } from '@/apps/korvel/components/sales/soldText';
import {
  displayNumberOf,
  type TransactionLedgerEntry,
} from '@/apps/korvel/services/sales/rules/transactionLedger';
import { formatPeso } from '@/platform/values/money';
import { nearTimeText } from '@/platform/values/timeTexts';
import { wholeSizes } from '@/platform/values/wholeSizes';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors } from '@/ui/tokens';
import { entryDetails } from './entryDetails';
import { isTakenBack, lookOfEntry, StandingChip, SyncBadge, wayOfEntry } from './entryLook';

/**
 * Answers what the till took, or with a minus what it gave back. A voided sale, which nobody was paid back
 * for here, is struck through.
 */
export const entryAmount = ({ ledgerEntryKind, total }: TransactionLedgerEntry): string =>
  `${ledgerEntryKind === 'refund' && total > 0 ? '−' : ''}${formatPeso(total)}`;

/** A sale or refund in a list of cards. */
export function EntryRow({
  entry,
  number = `#${shortNumber(displayNumberOf(entry))}`,
}: {
  entry: TransactionLedgerEntry;
  /** That of the receipt, where somebody holds one. */
  number?: string;
}) {
  const say = useVisibleText();
  const { icon: Icon, primary, soft } = lookOfEntry(entry);
  const isBack = isTakenBack(entry);
  const isVoided = entry.status === 'voided';
  // A deposit bears the number of its order in its name, and the row has one already.
  const goods = goodsText(entry.items).replace(` · ${displayNumberOf(entry)}`, '');
  return (
    <KitListRow
      last
      // Two sales of rice differ in the end of its name, and a receipt is told by its number.
      wraps
      translate={false}
      icon={<Icon size={18} color={primary} />}
      iconBg={soft}
      title={wholeSizes(goods) || say(wayOfEntry(entry))}
      subtitle={[nearTimeText(entry.createdAt), isBack ? undefined : say(wayOfEntry(entry)), number]
        .filter(Boolean)
        .join(' · ')}
      meta={entryDetails(entry, say)}
      right={entryAmount(entry)}
      rightColor={isVoided ? colors.textMuted : isBack ? colors.warning : undefined}
      isRightStruck={isVoided}
      rightSub={<SyncBadge entry={entry} />}
      chip={<StandingChip entry={entry} />}
    />
  );
}
