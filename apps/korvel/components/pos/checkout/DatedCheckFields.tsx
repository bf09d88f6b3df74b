import { View } from 'react-native';
import type { DatedCheck } from '@/apps/korvel/offline/pos/types';
import { AppText } from '@/ui/AppText';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { spacing } from '@/ui/tokens';

export interface DatedCheckFieldsProps<Value extends Pick<DatedCheck, 'bank' | 'date' | 'notes'>> {
  value: Value;
  onChange: (value: Value) => void;
}

export function DatedCheckFields<Value extends Pick<DatedCheck, 'bank' | 'date' | 'notes'>>({
  value,
  onChange,
}: DatedCheckFieldsProps<Value>) {
  return (
    <View style={{ gap: spacing.sm }}>
      <AppText muted variant="caption">
        Pending check · counted as paid only after clearing
      </AppText>
      <TextField
        aria-label="Check bank"
        placeholder="Bank (required)"
        value={value.bank}
        onChangeText={(bank) => onChange({ ...value, bank })}
      />
      <DateInput value={value.date} onChange={(date) => onChange({ ...value, date })} />
      <TextField
        aria-label="Check notes"
        placeholder="Check notes"
        value={value.notes ?? ''}
        onChangeText={(notes) => onChange({ ...value, notes })}
      />
    </View>
  );
}
