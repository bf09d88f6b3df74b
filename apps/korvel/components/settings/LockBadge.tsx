import LockKeyhole from 'lucide-react-native/icons/lock-keyhole';
import { StyleSheet, View } from 'react-native';
import { colors } from '@/ui/tokens';

export function LockBadge() {
  return (
    <View aria-hidden style={styles.badge}>
      <LockKeyhole size={26} color={colors.brand} />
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
});
