import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { X } from '@/ui/icons/lineIcons';
import { Tappable } from '@/ui/Tappable';
import { fontWeight, radii, spacing } from '@/ui/tokens';

export interface TransferState {
  phase: 'working' | 'done' | 'error';
  message: string;
}

const looks = {
  working: { backgroundColor: '#1B4D47', dot: '#FBBF24' },
  done: { backgroundColor: '#14532D', dot: '#4ADE80' },
  error: { backgroundColor: '#7F1D1D', dot: '#FCA5A5' },
} as const;

export interface TerminalTransferBannerProps {
  state?: TransferState;
  onDismiss?: () => void;
}

export function TerminalTransferBanner({ state, onDismiss }: TerminalTransferBannerProps) {
  if (!state) return null;
  const { dot, ...look } = looks[state.phase];
  return (
    <Tappable aria-label={state.message} aria-live="polite" onPress={onDismiss} style={[styles.row, look]}>
      <View style={[styles.dot, { backgroundColor: dot }]} />
      <AppText style={styles.message}>{state.message}</AppText>
      {state.phase !== 'working' && onDismiss ? <X size={18} color="#A7E6D8" /> : null}
    </Tappable>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.md,
    borderRadius: radii.md,
  },
  dot: { width: 9, height: 9, borderRadius: radii.pill },
  message: { flex: 1, color: '#E0F5F0', fontWeight: fontWeight.medium },
});
