import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { colors } from '@/ui/tokens';

export function LockBadge() {
  return (
    <View aria-hidden style={styles.badge}>
      <AppText translate={false} style={styles.sign}>
        🔐
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: {
    width: 56,
    height: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 28,
    backgroundColor: colors.accentSoft,
  },
  sign: { fontSize: 26, lineHeight: 34 },
});
