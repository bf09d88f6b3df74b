import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField, type TextFieldProps } from '@/ui/forms/TextField';
import { spacing } from '@/ui/tokens';

interface PhoneFieldProps extends TextFieldProps {
  hasNone: boolean;
  onHasNone: (hasNone: boolean) => void;
}

/**
 * Asks for the phone number of somebody who owes, or may owe: many neighbours have no phone, and an invented
 * number reminds a stranger.
 */
export function PhoneField({ hasNone, onHasNone, ...field }: PhoneFieldProps) {
  return (
    <View style={styles.row}>
      <View style={styles.number}>
        {hasNone ? (
          <AppText muted>No reminders: the list of what they owe can be printed.</AppText>
        ) : (
          <TextField label="Phone" required inputMode="tel" maxLength={30} {...field} />
        )}
      </View>
      <View style={styles.none}>
        <CheckRow label="No phone" checked={hasNone} onChange={onHasNone} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: spacing.md },
  number: { flex: 1, minWidth: 0, minHeight: 48, justifyContent: 'center' },
  none: { minHeight: 48, justifyContent: 'center' },
});
