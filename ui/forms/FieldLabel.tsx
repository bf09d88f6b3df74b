import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { fieldLook } from './fieldLook';

/** The line above a field, with a star where it must not stay empty. */
export const FieldLabel = ({ label, required }: { label: string; required?: boolean }) => (
  <View style={styles.row}>
    <AppText numberOfLines={1} style={styles.label}>
      {label}
    </AppText>
    {required ? <AppText style={[styles.label, atoms.danger]}>*</AppText> : null}
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 3 },
  label: { ...fieldLook.label, flexShrink: 1 },
});
