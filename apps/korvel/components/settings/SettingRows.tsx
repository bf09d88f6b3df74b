/*
 * Draws the rows that settings are built from: a switch, a group of radio options and a coloured
 * message. None of them keeps a value of its own. What is on or chosen comes in through props and
 * a press only calls back, so a row looks different once its parent passes the new value.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { SwitchTrack } from '@/ui/kit/KitSwitch';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';

export interface ToggleRowProps {
  label: string;
  hint?: string;
  value: boolean;
  disabled?: boolean;
  /**
   * Gets no argument: the parent works out the new value from the one it passed as `value`.
   */
  onToggle: () => void;
}

/** Turns a setting on or off at once: the whole row takes the press. */
export function ToggleRow({ label, hint, value, disabled = false, onToggle }: ToggleRowProps) {
  return (
    <Tappable
      role="switch"
      aria-checked={value}
      disabled={disabled}
      onPress={onToggle}
      style={[styles.toggle, disabled && styles.disabled]}
    >
      <View style={atoms.fill}>
        <AppText style={atoms.semibold}>{label}</AppText>
        {hint ? (
          <AppText muted variant="caption">
            {hint}
          </AppText>
        ) : null}
      </View>
      <SwitchTrack isOn={value} />
    </Tappable>
  );
}

export interface ChoiceRowProps<Key extends string> {
  label: string;
  hint?: string;
  /**
   * Keys must differ from each other, as they serve both as React keys and to find the chosen
   * option.
   */
  options: ReadonlyArray<{ key: Key; label: string }>;
  /**
   * Undefined leaves each option unchecked, and so does a key that isn't among the options.
   */
  chosen: Key | undefined;
  disabled?: boolean;
  onChoose: (key: Key) => void;
}

/** A few values side by side. */
export function ChoiceRow<Key extends string>({
  label,
  hint,
  options,
  chosen,
  disabled = false,
  onChoose,
}: ChoiceRowProps<Key>) {
  // An `aria-label` is a plain string that doesn't pass through AppText, so the label is put
  // through `say` for it.
  const say = useVisibleText();
  return (
    <View style={styles.choice}>
      <AppText style={atoms.semibold}>{label}</AppText>
      {hint ? (
        <AppText muted variant="caption">
          {hint}
        </AppText>
      ) : null}
      <View role="radiogroup" aria-label={say(label)} style={styles.options}>
        {options.map((option) => {
          // With options 'a', 'b', 'c' and `chosen` 'b', only the second is checked. Pressing 'b'
          // again still calls `onChoose('b')`, so the parent has to bear a repeated choice.
          const isChosen = option.key === chosen;
          return (
            <Tappable
              key={option.key}
              role="radio"
              aria-checked={isChosen}
              disabled={disabled}
              onPress={() => onChoose(option.key)}
              style={[styles.option, isChosen && atoms.chosen, disabled && styles.disabled]}
            >
              <AppText style={[atoms.semibold, isChosen && styles.chosenText]}>{option.label}</AppText>
            </Tappable>
          );
        })}
      </View>
    </View>
  );
}

/** Says what a press came to. */
export function Outcome({ text, isGood }: { text: string; isGood: boolean }): ReactNode {
  // An empty text takes no room, so a parent can leave this in place and pass '' until there is
  // something to say.
  if (!text) return null;
  return (
    <AppText aria-live="polite" style={[styles.outcome, isGood ? styles.outcomeGood : styles.outcomeBad]}>
      {text}
    </AppText>
  );
}

const styles = StyleSheet.create({
  toggle: { flexDirection: 'row', alignItems: 'center', gap: spacing.md, minHeight: 48 },
  disabled: { opacity: 0.55 },
  choice: { gap: 4 },
  options: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm, marginTop: spacing.xs },
  option: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: spacing.lg,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
  },
  chosenText: { color: colors.brandDark },
  outcome: { padding: spacing.md, borderRadius: radii.md, overflow: 'hidden' },
  outcomeGood: { color: colors.brandDark, backgroundColor: colors.accentSofter },
  outcomeBad: { color: colors.danger, backgroundColor: colors.dangerSoft },
});
