/*
 * Draws the round sign at the head of a connection card: a tick, a spinner, or for a device that
 * waits, the number to compare or else an hourglass.
 */
import Check from 'lucide-react-native/icons/check';
import Hourglass from 'lucide-react-native/icons/hourglass';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { SpinnerRing } from '@/ui/lists/SpinnerRing';
import { colors, fontWeight, radii } from '@/ui/tokens';

export interface ConnectionPictureProps {
  /**
   * Only 'waiting' makes use of the number; 'done' and 'busy' show their own sign even if one is
   * given.
   */
  shows: 'done' | 'waiting' | 'busy';
  /** The owner's device shows it too. */
  number?: number;
}

export function ConnectionPicture({ shows, number }: ConnectionPictureProps) {
  // The test is against undefined, not for truth, so a number 0 would still be drawn. This branch
  // leaves out aria-hidden, since a number has to be read out while the signs below are mere
  // decoration.
  if (shows === 'waiting' && number !== undefined) {
    return (
      <View style={styles.circle}>
        <AppText translate={false} style={styles.number}>
          {number}
        </AppText>
      </View>
    );
  }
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
  number: {
    fontSize: 34,
    lineHeight: 42,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
    color: colors.brand,
  },
});
