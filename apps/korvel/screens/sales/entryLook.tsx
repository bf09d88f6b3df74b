import Clock from 'lucide-react-native/icons/clock';
import ShoppingCart from 'lucide-react-native/icons/shopping-cart';
import CircleAlert from 'lucide-react-native/icons/triangle-alert';
import Undo from 'lucide-react-native/icons/undo-2';
import { View } from 'react-native';
import { useIsAlone } from '@/apps/korvel/components/sync/useIsAlone';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import type { TransactionLedgerEntry } from '@/apps/korvel/services/sales/rules/transactionLedger';
import { isSupabaseConfigured } from '@/platform/cloud/cloudProject';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Banknote, CreditCard, type LineIcon, Smartphone } from '@/ui/icons/lineIcons';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { colors, type PaymentMethodColorKey, paymentMethodColors } from '@/ui/tokens';

const ICONS: Readonly<Record<string, LineIcon>> = {
  cash: ShoppingCart,
  card: CreditCard,
  bank_transfer: CreditCard,
  gcash: Smartphone,
  maya: Smartphone,
  qrph: Smartphone,
};
const TAKEN_BACK = { primary: '#D97706', soft: '#FEF6E0' };

export const isTakenBack = ({ status, ledgerEntryKind }: TransactionLedgerEntry): boolean =>
  status === 'voided' || ledgerEntryKind === 'refund';

/** Answers the looks of an entry by how it was paid; what was taken back looks alike. */
export function lookOfEntry(entry: TransactionLedgerEntry): {
  icon: LineIcon;
  primary: string;
  soft: string;
} {
  if (isTakenBack(entry)) return { icon: Undo, ...TAKEN_BACK };
  const method = entry.payments[0]?.method ?? 'cash';
  const look = paymentMethodColors[method as PaymentMethodColorKey] ?? paymentMethodColors.cash;
  return { icon: ICONS[method] ?? Banknote, ...look };
}

const KINDS = {
  advance_order: 'Advance Order',
  catering: 'Catering',
  staff_voucher: 'Staff Voucher',
  reward_claim: 'Reward Claim',
} as const;

/** How it was paid, or what else it is. */
export function wayOfEntry({ status, ledgerEntryKind, transactionKind, payments }: TransactionLedgerEntry) {
  if (transactionKind) return KINDS[transactionKind];
  if (status === 'voided') return 'Voided';
  if (ledgerEntryKind === 'refund') return 'Refund';
  const [first, ...others] = payments;
  return `${paymentMethodLabel(first?.method ?? 'cash')}${others.length > 0 ? ` +${others.length}` : ''}`;
}

/** Answers whether goods of a sale came back: its line still says what was sold. */
export const isReturned = ({ ledgerEntryKind, refundedTotal = 0 }: TransactionLedgerEntry): boolean =>
  ledgerEntryKind === 'sale' && refundedTotal > 0;

export function stateOfEntry(entry: TransactionLedgerEntry) {
  const { status, ledgerEntryKind, transactionKind, refundedTotal = 0, total } = entry;
  if (status === 'voided') return { label: 'Voided', tone: 'danger' } as const;
  if (ledgerEntryKind === 'refund') return { label: 'Refund', tone: 'warning' } as const;
  if (isReturned(entry)) {
    return { label: refundedTotal < total ? 'Partly returned' : 'Returned', tone: 'warning' } as const;
  }
  return { label: transactionKind === 'reward_claim' ? 'Claimed' : 'Completed', tone: 'success' } as const;
}

export const EntryChip = ({ entry }: { entry: TransactionLedgerEntry }) => (
  <KitStatusChip {...stateOfEntry(entry)} />
);

/** Whether the cash of a sale was handed over; nothing where it brought none. */
export const RemittanceChip = ({ isRemitted }: Pick<TransactionLedgerEntry, 'isRemitted'>) =>
  isRemitted === undefined ? null : (
    <KitStatusChip
      label={isRemitted ? 'Remitted' : 'Not remitted'}
      tone={isRemitted ? 'neutral' : 'warning'}
    />
  );

/** Nearly all sales are completed: what is not stands out, and of the others whether their cash was handed over. */
export const StandingChip = ({ entry }: { entry: TransactionLedgerEntry }) =>
  isTakenBack(entry) || isReturned(entry) ? (
    <EntryChip entry={entry} />
  ) : (
    <RemittanceChip isRemitted={entry.isRemitted} />
  );

interface SyncBadgeProps {
  entry: TransactionLedgerEntry;
  /** In words, too. */
  isSaid?: boolean;
}

/** Whether the cloud has it: nothing is drawn when all is well. */
export const SyncBadge = ({ entry: { syncStatus }, isSaid }: SyncBadgeProps) =>
  isSupabaseConfigured && syncStatus !== 'synced' ? (
    <KeptFromCloud isPending={syncStatus === 'pending'} isSaid={isSaid} />
  ) : null;

function KeptFromCloud({ isPending, isSaid }: { isPending: boolean; isSaid?: boolean }) {
  // On a device that works alone, nothing waits for a cloud.
  if (useIsAlone()) return null;
  const label = isPending ? 'Waiting to sync' : 'Not synced';
  const icon = isPending ? (
    <Clock size={13} color={colors.textMuted} aria-label={label} />
  ) : (
    <CircleAlert size={13} color={colors.warning} aria-label={label} />
  );
  if (!isSaid) return icon;
  return (
    <View style={atoms.line}>
      {icon}
      <AppText muted variant="caption">
        {label}
      </AppText>
    </View>
  );
}
