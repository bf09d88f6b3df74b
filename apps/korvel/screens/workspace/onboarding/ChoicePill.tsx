import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { fontWeight, radii } from '@/ui/tokens';

/** One of the short notes on a card that can be chosen. */
export function ChoicePill({ label, soft }: { label: string; soft: string }) {
  return (
    <View style={[styles.pill, { backgroundColor: soft }]}>
      <AppText style={styles.label}>{label}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  pill: { paddingHorizontal: 8, paddingVertical: 3, borderRadius: radii.pill },
  label: { fontSize: 11, lineHeight: 15, fontWeight: fontWeight.medium, color: '#3C5249' },
});
