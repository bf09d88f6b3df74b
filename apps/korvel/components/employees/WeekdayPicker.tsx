import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { fieldLook } from '@/ui/forms/fieldLook';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { WEEKDAYS } from './staffTexts';

export interface WeekdayPickerProps {
  label: string;
  /** 0 is Sunday. */
  value: readonly number[];
  onChange: (value: number[]) => void;
  error?: string;
  /** The saved days of somebody who works here: whoever changes them is told since when the new ones hold. */
  saved?: readonly number[];
}

/** The days of a week, each on or off with one tap. */
export function WeekdayPicker({ label, value, onChange, error, saved = [] }: WeekdayPickerProps) {
  const say = useVisibleText();
  const isChanged =
    saved.length > 0 && WEEKDAYS.some(({ day }) => saved.includes(day) !== value.includes(day));
  return (
    <View role="group" aria-label={say(label)} style={styles.part}>
      <AppText style={fieldLook.label}>{label}</AppText>
      <View style={styles.days}>
        {WEEKDAYS.map(({ day, label: name, short }) => {
          const isOn = value.includes(day);
          return (
            <Tappable
              key={day}
              role="checkbox"
              aria-checked={isOn}
              aria-label={say(name)}
              onPress={() => onChange(isOn ? value.filter((other) => other !== day) : [...value, day])}
              hoveredStyle={isOn ? undefined : atoms.soft}
              style={[styles.day, isOn && styles.on]}
            >
              <AppText style={[styles.name, isOn && atoms.onBrand]}>{short}</AppText>
            </Tappable>
          );
        })}
      </View>
      {error ? <AppText style={styles.wrong}>{error}</AppText> : null}
      {isChanged ? (
        <AppText muted variant="caption">
          Once somebody has been paid, new workdays hold from today.
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  part: { gap: 5 },
  days: { flexDirection: 'row', gap: spacing.xs },
  day: {
    flex: 1,
    maxWidth: 64,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  on: { backgroundColor: colors.brand, borderColor: colors.brand },
  name: { fontWeight: fontWeight.semibold, color: colors.textMuted },
  wrong: { color: colors.danger, fontSize: 12 },
});
