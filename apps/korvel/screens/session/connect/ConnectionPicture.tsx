import Check from 'lucide-react-native/icons/check';
import Hourglass from 'lucide-react-native/icons/hourglass';
import { StyleSheet, View } from 'react-native';
import { SpinnerRing } from '@/ui/lists/SpinnerRing';
import { colors, radii } from '@/ui/tokens';

export function ConnectionPicture({ shows }: { shows: 'done' | 'waiting' | 'busy' }) {
  return (
    <View aria-hidden style={styles.circle}>
      {shows === 'done' ? <Check size={34} color={colors.brand} strokeWidth={2.5} /> : null}
      {shows === 'waiting' ? <Hourglass size={30} color={colors.brand} /> : null}
      {shows === 'busy' ? <SpinnerRing diameter={30} thickness={3} /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  circle: {
    width: 72,
    height: 72,
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
    borderRadius: radii.pill,
    backgroundColor: colors.accentSoft,
  },
});
