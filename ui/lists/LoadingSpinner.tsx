/*
 * Shows that something is being waited for: a turning ring with an optional text beneath it,
 * exposed to screen readers as a progress bar. The size picks one of two fixed pairs of diameter
 * and thickness for the ring.
 */
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontSize, spacing } from '@/ui/tokens';
import { SpinnerRing } from './SpinnerRing';

export interface LoadingSpinnerProps {
  label?: string;
  size?: 'sm' | 'md';
}

/**
 * Without a label no text is drawn, but the accessible name falls back to Loading.
 */
export function LoadingSpinner({ label, size = 'md' }: LoadingSpinnerProps) {
  const say = useVisibleText();
  return (
    <View role="progressbar" aria-label={say(label ?? 'Loading')} style={styles.column}>
      {size === 'sm' ? (
        <SpinnerRing diameter={20} thickness={2.5} />
      ) : (
        <SpinnerRing diameter={32} thickness={3} />
      )}
      {label ? <AppText style={styles.label}>{label}</AppText> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  column: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.md,
    paddingVertical: spacing.xxl,
  },
  label: { color: colors.textMuted, fontSize: fontSize.body, textAlign: 'center' },
});
