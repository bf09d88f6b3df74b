import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { AppText } from '@/ui/AppText';
import { Tappable } from '@/ui/Tappable';
import { readableInk } from './readableInk';
import { useTextTheme } from './textTheme';

export interface ButtonProps {
  /** A single text or number is drawn in the button's own colour; anything else brings its colours along. */
  children: ReactNode;
  onPress?: () => void;
  variant?: 'primary' | 'secondary' | 'ghost';
  style?: StyleProp<ViewStyle>;
  /** Whether this button is the chosen one among several. */
  'aria-selected'?: boolean;
  'aria-pressed'?: boolean;
}

export function Button({ children, onPress, variant = 'primary', style, ...chosen }: ButtonProps) {
  const { mode, colors } = useTextTheme();
  // In black and white, accent and text are one colour.
  const lightInk = colors.accent === colors.text ? colors.background : colors.text;
  const inkOnAccent = readableInk(mode === 'dark' ? '#07130f' : lightInk, colors.accent);
  const background = { primary: colors.accent, secondary: colors.elevated, ghost: 'transparent' }[variant];
  const textColor = variant === 'primary' ? inkOnAccent : colors.text;
  const isPlain = typeof children === 'string' || typeof children === 'number';
  return (
    <Tappable
      {...chosen}
      onPress={onPress}
      style={[styles.button, { backgroundColor: background, borderColor: colors.border }, style]}
      pressedStyle={styles.pressed}
    >
      {isPlain ? <AppText style={[styles.label, { color: textColor }]}>{children}</AppText> : children}
    </Tappable>
  );
}

const styles = StyleSheet.create({
  button: {
    minHeight: 48,
    borderRadius: 8,
    borderWidth: 1,
    paddingHorizontal: 16,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.8, transform: [{ scale: 0.98 }] },
  label: { textAlign: 'center', fontWeight: '700' },
});
