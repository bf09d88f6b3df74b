import { StyleSheet, View } from 'react-native';
import { saleTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import {
  displayNumberOf,
  type TransactionLedgerEntry,
} from '@/apps/korvel/services/sales/rules/transactionLedger';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { spacing } from '@/ui/tokens';
import { entryDetails } from './entryDetails';
import { isTakenBack, lookOfEntry, RemittanceChip, SyncBadge, wayOfEntry } from './entryLook';

/** What the till took, or with a minus what it gave back. */
export const entryAmount = (entry: TransactionLedgerEntry): string =>
  `${isTakenBack(entry) ? '−' : ''}${formatPeso(entry.total)}`;

/** A sale or refund in a list of cards. */
export function EntryRow({ entry }: { entry: TransactionLedgerEntry }) {
  const say = useVisibleText();
  const { icon: Icon, primary, soft } = lookOfEntry(entry);
  return (
    <KitListRow
      last
      translate={false}
      icon={<Icon size={18} color={primary} />}
      iconBg={soft}
      title={displayNumberOf(entry)}
      subtitle={entryDetails(entry, say)}
      meta={saleTimeText(entry.createdAt).join(' · ')}
      right={entryAmount(entry)}
      rightColor={isTakenBack(entry) ? primary : undefined}
      rightSub={
        <View style={styles.way}>
          <SyncBadge entry={entry} />
          <AppText variant="caption" style={{ color: primary }}>
            {wayOfEntry(entry)}
          </AppText>
        </View>
      }
      chip={<RemittanceChip isRemitted={entry.isRemitted} />}
    />
  );
}

const styles = StyleSheet.create({ way: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs } });
