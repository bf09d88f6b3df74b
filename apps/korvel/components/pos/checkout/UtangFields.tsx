import { StyleSheet, View } from 'react-native';
import type { PaymentEntry, UtangTerms } from '@/apps/korvel/services/pos/payments/paymentEntry';
import { AppText } from '@/ui/AppText';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

interface UtangFieldsProps {
  customerName: string;
  terms: UtangTerms;
  onChange: (fields: Pick<PaymentEntry, 'phone' | 'email' | 'dueDate'>) => void;
}

/** Who owes it, how to reach them, and until when: the reminders go by this. */
export function UtangFields({ customerName, terms, onChange }: UtangFieldsProps) {
  return (
    <View style={styles.card}>
      <AppText translate={false} numberOfLines={2} style={styles.name}>
        {customerName}
      </AppText>
      <TextField
        label="Phone number"
        required
        inputMode="tel"
        maxLength={30}
        value={terms.phone}
        onChangeText={(phone) => onChange({ phone })}
      />
      <TextField
        label="Email (optional)"
        inputMode="email"
        autoCapitalize="none"
        autoCorrect={false}
        maxLength={160}
        value={terms.email ?? ''}
        onChangeText={(email) => onChange({ email })}
      />
      <DateInput
        label="To be paid by"
        required
        allowClear={false}
        value={terms.dueDate}
        onChange={(dueDate) => onChange({ dueDate })}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.accentSofter,
  },
  name: { fontWeight: fontWeight.bold },
});
