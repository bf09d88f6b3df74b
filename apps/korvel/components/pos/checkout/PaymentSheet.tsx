import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { DraftPayment, PaymentMethodKey } from '@/apps/korvel/offline/pos/records';
import { needsReference } from '@/apps/korvel/services/pos/paymentMethods';
import type { UserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/filledText';
import { formatPeso } from '@/platform/money';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { CashReceived } from './CashReceived';
import { PAYMENT_METHOD_TILES, PaymentMethodTile } from './PaymentMethodTile';
import { useCashTender } from './useCashTender';

const BILLS = [50, 100, 200, 500, 1000];

export interface PaymentSheetProps {
  total: number;
  methods: readonly PaymentMethodKey[];
  busy: boolean;
  error?: UserFacingError;
  onComplete: (payment: DraftPayment, tendered: number) => void;
  onClose: () => void;
}

/** Takes the money. It opens on the exact amount in cash, so that the usual sale is one more tap. */
export function PaymentSheet({ total, methods, busy, error, onComplete, onClose }: PaymentSheetProps) {
  const [method, setMethod] = useState<PaymentMethodKey>('cash');
  const [reference, setReference] = useState('');
  const tender = useCashTender(total, method, true);
  const asksReference = needsReference(method);
  const referenceNumber = reference.trim() || undefined;
  const choose = (next: PaymentMethodKey) => {
    setMethod(next);
    setReference('');
  };
  return (
    <PanelFrame
      title={fillText('To pay: {amount}', { amount: formatPeso(total) })}
      onClose={onClose}
      footer={
        <KitButton
          label={busy ? 'Processing…' : 'Complete Sale'}
          busy={busy}
          disabled={!tender.canConfirm || (asksReference && !referenceNumber)}
          onPress={() => onComplete({ method, amount: total, referenceNumber }, tender.tendered)}
          style={styles.complete}
        />
      }
    >
      {error ? <UserFacingErrorCard {...error} /> : null}
      <View style={styles.methods}>
        {PAYMENT_METHOD_TILES.filter((tile) => methods.includes(tile.method)).map((tile) => (
          <PaymentMethodTile
            key={tile.method}
            grid
            method={tile.method}
            label={tile.label}
            active={tile.method === method}
            disabled={busy}
            onPress={() => choose(tile.method)}
          />
        ))}
      </View>
      {method === 'cash' ? (
        <CashReceived
          tender={tender}
          bills={BILLS}
          billText={(bill) => `₱${bill}`}
          onBill={tender.setPreset}
          exactLabel="Exact"
        />
      ) : null}
      {asksReference ? (
        <TextField
          label={method === 'check' ? 'Check number (required)' : 'Reference number (required)'}
          value={reference}
          onChangeText={setReference}
          autoCapitalize="characters"
          autoCorrect={false}
          maxLength={64}
        />
      ) : null}
    </PanelFrame>
  );
}

const styles = StyleSheet.create({
  methods: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  complete: { minHeight: 56 },
});
