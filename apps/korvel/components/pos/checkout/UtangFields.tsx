import { StyleSheet, View } from 'react-native';
import { PhoneField } from '@/apps/korvel/components/customers/PhoneField';
import type { DebtorEntry, UtangTerms } from '@/apps/korvel/services/pos/payments/paymentEntry';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { framedPart } from '@/ui/cardSurface';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { colors } from '@/ui/tokens';

interface UtangFieldsProps {
  customerName: string;
  terms: UtangTerms;
  hasNoPhone: boolean;
  wasAsked?: boolean;
  onChange: (fields: DebtorEntry) => void;
}

/** Who owes it, how to reach them, and until when: the reminders go by this. */
export function UtangFields({ customerName, terms, hasNoPhone, wasAsked, onChange }: UtangFieldsProps) {
  return (
    <View style={styles.card}>
      <AppText translate={false} numberOfLines={2} style={atoms.bold}>
        {customerName}
      </AppText>
      <PhoneField
        value={terms.phone ?? ''}
        onChangeText={(phone) => onChange({ phone, hasNoPhone: false })}
        hasNone={hasNoPhone}
        onHasNone={(hasNone) => onChange({ phone: undefined, hasNoPhone: hasNone })}
      />
      {wasAsked && !terms.email ? null : (
        <TextField
          label="Email (optional)"
          inputMode="email"
          autoCapitalize="none"
          autoCorrect={false}
          maxLength={160}
          value={terms.email ?? ''}
          onChangeText={(email) => onChange({ email })}
        />
      )}
      <DateInput
        label="Due date"
        allowClear={false}
        value={terms.dueDate}
        onChange={(dueDate) => onChange({ dueDate })}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    ...framedPart,
    backgroundColor: colors.accentSofter,
  },
});
