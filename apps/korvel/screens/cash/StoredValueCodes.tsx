import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useFields } from '@/apps/korvel/components/forms/useFields';
import {
  defaultPrefix,
  makeCode,
  redeemCode,
  type StoredValueCode,
} from '@/apps/korvel/services/cash/storedValueCodes';
import { readAmount } from '@/apps/korvel/services/pos/cashTender';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/filledText';
import { formatPeso, roundMoney } from '@/platform/money';
import { CheckRow } from '@/ui/forms/CheckRow';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { spacing } from '@/ui/tokens';

const CHIPS = {
  active: { label: 'Active', tone: 'success' },
  redeemed: { label: 'Used up', tone: 'neutral' },
  disabled: { label: 'Disabled', tone: 'danger' },
} as const;

export interface StoredValueCodesProps {
  type: StoredValueCode['type'];
  label: string;
  codes: readonly StoredValueCode[];
  onChange: (codes: StoredValueCode[]) => void;
}

/** The codes that customers pay with: made here, and redeemed by hand. */
export function StoredValueCodes({ type, label, codes, onChange }: StoredValueCodesProps) {
  const [oneTimeClaim, setOneTimeClaim] = useState(true);
  const fields = useFields({
    start: { name: '', amount: '', prefix: defaultPrefix(type), expiresAt: '', maxReceipts: '1' },
    check: ({ amount }) => ({
      amount: roundMoney(readAmount(amount)) > 0 ? undefined : 'Enter an amount above zero.',
    }),
  });
  const redeeming = useFields({ start: { code: '' } });

  function generate() {
    if (!fields.areRight()) return;
    const { name, amount, prefix, expiresAt, maxReceipts } = fields.values;
    const details = {
      type,
      name: name.trim() || label,
      amount: roundMoney(readAmount(amount)),
      prefix,
      oneTimeClaim,
      maxReceipts: Number(maxReceipts),
      expiresAt: expiresAt || undefined,
    };
    onChange([makeCode(details, codes), ...codes]);
    fields.change({ name: '', amount: '' });
  }

  function redeem() {
    try {
      onChange(redeemCode(codes, redeeming.values.code));
      redeeming.restart({ code: '' });
    } catch (error) {
      redeeming.refuse({ code: classifyUserFacingError(error).message });
    }
  }

  const disable = (id: string) =>
    onChange(codes.map((code) => (code.id === id ? { ...code, status: 'disabled' } : code)));

  return (
    <>
      <KitSectionCard title="New code">
        <View style={styles.fields}>
          <TextField label="Code name / campaign" {...fields.text('name')} />
          <TextField label="Amount" placeholder="0.00" {...fields.text('amount')} inputMode="decimal" />
          <TextField label="Code prefix" autoCapitalize="characters" {...fields.text('prefix')} />
          <DateInput label="Expiry optional" placeholder="No expiry date" {...fields.choice('expiresAt')} />
          <CheckRow label="One-time claim" checked={oneTimeClaim} onChange={setOneTimeClaim} />
          {oneTimeClaim ? null : (
            <TextField label="Max receipts" {...fields.text('maxReceipts')} inputMode="numeric" />
          )}
          <KitButton
            label={fillText('Generate {method} code', { method: label })}
            tone="secondary"
            onPress={generate}
          />
        </View>
      </KitSectionCard>
      {codes.length > 0 ? (
        <KitSectionCard title="Codes">
          <View style={styles.fields}>
            <TextField label="Enter code to redeem" autoCapitalize="characters" {...redeeming.text('code')} />
            <KitButton label="Redeem" tone="secondary" onPress={redeem} />
          </View>
          {codes.map((code) => (
            <View key={code.id} style={styles.code}>
              <KitListRow
                translate={false}
                title={code.code}
                subtitle={[
                  code.name,
                  fillText('used {used} of {most}', { used: code.redeemedReceipts, most: code.maxReceipts }),
                  code.expiresAt,
                ]
                  .filter(Boolean)
                  .join(' · ')}
                right={formatPeso(code.amount)}
                chip={<KitStatusChip {...CHIPS[code.status]} />}
                last
              />
              {code.status === 'active' ? (
                <KitButton label="Disable" tone="quiet" compact onPress={() => disable(code.id)} />
              ) : null}
            </View>
          ))}
        </KitSectionCard>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  fields: { gap: spacing.md },
  code: { marginTop: spacing.sm },
});
