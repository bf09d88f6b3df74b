/*
 * A `TextField` for amounts, with a peso sign in front and the decimal keyboard.
 */
import { StyleSheet } from 'react-native';
import { AppText } from '@/ui/AppText';
import { colors, fontWeight } from '@/ui/tokens';
import { TextField, type TextFieldProps } from './TextField';

/**
 * Leaves out what an amount fixes: `inputMode` and `left` are set after the spread, while a caller
 * can still replace the placeholder and `selectTextOnFocus`.
 */
export type MoneyFieldProps = Omit<TextFieldProps, 'left' | 'inputMode' | 'multiline'>;

/** A field for pesos. It holds a text, which `readAmount` reads. */
export const MoneyField = (props: MoneyFieldProps) => (
  <TextField
    placeholder="0.00"
    selectTextOnFocus
    {...props}
    inputMode="decimal"
    left={
      <AppText translate={false} style={styles.peso}>
        ₱
      </AppText>
    }
  />
);

const styles = StyleSheet.create({ peso: { color: colors.textMuted, fontWeight: fontWeight.semibold } });
