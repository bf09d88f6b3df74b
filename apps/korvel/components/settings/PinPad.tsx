import { useEffect, useRef, useState } from 'react';
import { Animated, Platform, StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { timing } from '@/ui/animate';
import { atoms } from '@/ui/atoms';
import { useKeyedText, useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { DELETE_KEY, PIN_LENGTH, type PinEntry, SHORTEST_PIN } from './usePinEntry';

const ROWS = [
  ['1', '2', '3'],
  ['4', '5', '6'],
  ['7', '8', '9'],
  ['', '0', DELETE_KEY],
];

const PLACES = Array.from({ length: PIN_LENGTH }, (_, index) => index + 1);

const SHAKE: ReadonlyArray<[offset: number, duration: number]> = [
  [10, 60],
  [-10, 60],
  [8, 50],
  [-8, 50],
  [0, 40],
];

/** The pause before a PIN counts as wrong: whoever has more digits to type has typed the next one by then. */
const THINKING_TIME = 1000;

interface PinPadProps {
  entry: PinEntry;
  prompt?: string;
  /** The pad was called up: whoever has a keyboard types at once. */
  takesFocus?: boolean;
}

/** Dots for the digits that were typed, and the keys to type them. */
export function PinPad({ entry, prompt, takesFocus = false }: PinPadProps) {
  const firstKey = useRef<View>(null);
  const [offset] = useState(() => new Animated.Value(0));
  const say = useVisibleText();
  const textOf = useKeyedText();
  const { digits, error, verifying, wrongTimes, press } = entry;
  // The right PIN would have opened by now.
  const hasNoMatch = digits >= SHORTEST_PIN && !verifying;
  const [isStuck, setStuck] = useState(false);

  useEffect(() => {
    if (!hasNoMatch) return;
    const timer = setTimeout(() => setStuck(true), THINKING_TIME);
    return () => {
      clearTimeout(timer);
      setStuck(false);
    };
  }, [hasNoMatch]);

  useEffect(() => {
    if (wrongTimes === 0) return;
    const steps = SHAKE.map(([toValue, duration]) => timing(offset, { toValue, duration }));
    const shake = Animated.sequence(steps);
    shake.start();
    return () => shake.stop();
  }, [offset, wrongTimes]);

  useEffect(() => {
    if (takesFocus && Platform.OS === 'web') firstKey.current?.focus();
  }, [takesFocus]);

  function onKey(key: string) {
    if (!/^(\d|Backspace)$/.test(key)) return false;
    press(key === 'Backspace' ? DELETE_KEY : key);
    return true;
  }

  return (
    <View style={styles.pad}>
      <Animated.View
        aria-label={`${digits} ${textOf('count_of')} ${PIN_LENGTH}`}
        style={[styles.dots, { transform: [{ translateX: offset }] }]}
      >
        {PLACES.map((place) => (
          <View key={place} style={[styles.dot, place <= digits && styles.dotFilled]} />
        ))}
      </Animated.View>
      <AppText aria-live="polite" style={[styles.note, isStuck && styles.stuck, !!error && styles.error]}>
        {error || (verifying ? 'Verifying…' : isStuck ? 'No match. Delete it, or type on.' : (prompt ?? ' '))}
      </AppText>
      {ROWS.map((row) => (
        <View key={row.join()} style={atoms.row}>
          {row.map((key) =>
            key ? (
              <Tappable
                key={key}
                ref={key === '1' ? firstKey : undefined}
                aria-label={key === DELETE_KEY ? say('Delete') : key}
                onPress={() => press(key)}
                onKey={onKey}
                style={[styles.key, key === DELETE_KEY && styles.plainKey]}
                hoveredStyle={styles.hovered}
              >
                <AppText translate={false} style={styles.digit}>
                  {key}
                </AppText>
              </Tappable>
            ) : (
              <View key="none" style={[styles.key, styles.plainKey]} />
            ),
          )}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  pad: { alignSelf: 'center', width: '100%', maxWidth: 300, gap: spacing.sm },
  dots: { flexDirection: 'row', justifyContent: 'center', gap: 14, paddingTop: spacing.sm },
  dot: { width: 14, height: 14, borderRadius: 7, borderWidth: 2, borderColor: colors.borderStrong },
  dotFilled: { backgroundColor: colors.brand, borderColor: colors.brand },
  note: { minHeight: 20, textAlign: 'center', color: colors.textMuted },
  stuck: { color: colors.text, fontWeight: fontWeight.semibold },
  error: { color: colors.danger, fontWeight: fontWeight.semibold },
  key: {
    flex: 1,
    height: 58,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.lg,
    backgroundColor: colors.accentSoft,
  },
  plainKey: { backgroundColor: 'transparent' },
  hovered: { backgroundColor: colors.borderStrong },
  digit: { fontSize: 24, lineHeight: 30, fontWeight: fontWeight.semibold },
});
