import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from './AppText';
import { atoms } from './atoms';
import { colors, fontSize, fontWeight, radii, shadows, spacing } from './tokens';

interface PassingNoteProps {
  title: string;
  /** As it is read, in the language of the app. */
  text: string;
  bottom: number;
  shownForMs?: number;
}

/**
 * Tells what was done to somebody who goes on at once: it asks for no tap, takes none from what it covers, and goes by itself. The next
 * one needs a `key` of its own.
 */
export function PassingNote({ title, text, bottom, shownForMs = 4000 }: PassingNoteProps) {
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setOver(true), shownForMs);
    return () => clearTimeout(timer);
  }, [shownForMs]);

  if (isOver) return null;
  return (
    <View pointerEvents="none" style={[styles.layer, { bottom }]}>
      <View style={styles.note}>
        <View style={styles.mark}>
          <AppText translate={false} style={styles.check}>
            ✓
          </AppText>
        </View>
        <View role="status" style={atoms.fill}>
          <AppText style={styles.title}>{title}</AppText>
          <AppText translate={false} numberOfLines={2} style={styles.text}>
            {text}
          </AppText>
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', right: 0, left: 0, zIndex: 30, alignItems: 'center' },
  note: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    width: '92%',
    maxWidth: 420,
    padding: spacing.md,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
    ...shadows.drawer,
  },
  mark: {
    width: 34,
    height: 34,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.pill,
    backgroundColor: colors.successSoft,
  },
  check: { color: colors.success, fontWeight: fontWeight.bold },
  title: { color: colors.text, fontSize: fontSize.bodyLarge, fontWeight: fontWeight.semibold },
  text: { color: colors.textMuted, fontSize: fontSize.body, lineHeight: 18 },
});
