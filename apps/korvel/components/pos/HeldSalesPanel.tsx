import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PaymentSelectorShell } from '@/apps/korvel/components/pos/checkout/PaymentSelectorShell';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { VOID_REASONS } from '@/apps/korvel/components/pos/completion/VoidSaleForm';
import type { TransactionDraft } from '@/apps/korvel/offline/pos/records';
import { fillText } from '@/platform/filledText';
import { formatPeso } from '@/platform/money';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { saleTimeText } from './saleTimeText';

export interface HeldSalesPanelProps {
  sales: readonly TransactionDraft[];
  onResume: (sale: TransactionDraft) => void;
  onPay: (sale: TransactionDraft) => void;
  onVoid: (sale: TransactionDraft, reason: string) => Promise<unknown>;
  onClose: () => void;
}

/** What was put aside: to go on with, to be paid, or to be given up with a reason. */
export function HeldSalesPanel({ sales, onResume, onPay, onVoid, onClose }: HeldSalesPanelProps) {
  const say = useVisibleText();
  const [voiding, setVoiding] = useState<{ sale: TransactionDraft; reason: string }>();
  if (voiding) {
    const { sale, reason } = voiding;
    return (
      <PanelFrame
        title="Void parked sale"
        subtitle={sale.orderNumber}
        onClose={() => setVoiding(undefined)}
        footer={
          <KitButton
            tone="danger"
            label={fillText('Void {amount}', { amount: formatPeso(sale.total) })}
            disabled={!reason.trim()}
            onPress={async () => {
              await onVoid(sale, reason);
              setVoiding(undefined);
            }}
          />
        }
      >
        <PaymentSelectorShell
          methods={VOID_REASONS.map((each) => ({ id: each, label: each }))}
          selected={reason}
          onSelect={(chosen) => setVoiding({ sale, reason: chosen })}
        />
        <TextField
          multiline
          aria-label="Void reason"
          placeholder="Or type a custom reason…"
          value={say(reason)}
          onChangeText={(typed) => setVoiding({ sale, reason: typed })}
        />
      </PanelFrame>
    );
  }
  return (
    <PanelFrame title="Parked sales" onClose={onClose}>
      {sales.length === 0 ? <KitEmptyState title="Nothing is parked" /> : null}
      {sales.map((sale) => (
        <HeldSale
          key={sale.id}
          sale={sale}
          onResume={() => onResume(sale)}
          onPay={() => onPay(sale)}
          onVoid={() => setVoiding({ sale, reason: '' })}
        />
      ))}
    </PanelFrame>
  );
}

interface HeldSaleProps {
  sale: TransactionDraft;
  onResume: () => void;
  onPay: () => void;
  onVoid: () => void;
}

function HeldSale({ sale, onResume, onPay, onVoid }: HeldSaleProps) {
  const { customerName, tableLabel, orderNumber, note, items, total, createdAt } = sale;
  const [, time] = saleTimeText(createdAt);
  const names = items.map(({ name }) => name).join(', ');
  return (
    <View style={styles.sale}>
      <View style={styles.head}>
        <View style={styles.words}>
          <AppText translate={false} numberOfLines={1} style={styles.name}>
            {[tableLabel, customerName].filter(Boolean).join(' · ') || orderNumber}
          </AppText>
          <AppText translate={false} muted variant="caption" numberOfLines={2}>
            {[time, note, names].filter(Boolean).join(' · ')}
          </AppText>
        </View>
        <AppText translate={false} style={styles.total}>
          {formatPeso(total)}
        </AppText>
      </View>
      <View style={styles.actions}>
        <KitButton compact tone="quiet" label="Void" accent={colors.danger} onPress={onVoid} />
        <KitButton compact tone="secondary" label="Continue" onPress={onResume} style={styles.action} />
        <KitButton compact label="Pay" onPress={onPay} style={styles.action} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  sale: {
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  head: { flexDirection: 'row', gap: spacing.md },
  words: { flex: 1, minWidth: 0 },
  name: { fontWeight: fontWeight.bold },
  total: { fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  actions: { flexDirection: 'row', gap: spacing.sm },
  action: { flex: 1 },
});
