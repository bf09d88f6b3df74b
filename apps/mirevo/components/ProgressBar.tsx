import { StyleSheet, View } from 'react-native';
import { useAppTheme } from '@/apps/mirevo/AppProvider';

/** `value` in percent. */
export function ProgressBar({ value, color }: { value: number; color?: string }) {
  const { colors } = useAppTheme().theme;
  const width = Math.min(100, Math.max(0, value));
  return (
    <View style={[styles.track, { backgroundColor: colors.accentSoft }]}>
      <View style={[styles.fill, { width: `${width}%`, backgroundColor: color ?? colors.accent }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  track: { height: 8, borderRadius: 999, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 999 },
});
