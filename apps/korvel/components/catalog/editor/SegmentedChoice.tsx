import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export interface SegmentedChoiceProps<Key extends string> {
  name: string;
  choices: ReadonlyArray<{ key: Key; label: string; hint?: string }>;
  chosen: Key;
  onChoose: (key: Key) => void;
  disabled?: boolean;
  /** The least room for a label: those that don't fit beside each other go on below. */
  labelWidth?: number;
}

/** Two to four things of which one holds. */
export function SegmentedChoice<Key extends string>({
  name,
  choices,
  chosen,
  onChoose,
  disabled,
  labelWidth,
}: SegmentedChoiceProps<Key>) {
  const say = useVisibleText();
  return (
    <View role="radiogroup" aria-label={say(name)} style={labelWidth ? atoms.wrap : atoms.row}>
      {choices.map(({ key, label, hint }) => (
        <Tappable
          key={key}
          role="radio"
          aria-checked={key === chosen}
          disabled={disabled}
          onPress={() => onChoose(key)}
          hoveredStyle={styles.hovered}
          style={[
            atoms.fill,
            labelWidth !== undefined && { flexBasis: labelWidth },
            styles.choice,
            key === chosen && atoms.chosen,
          ]}
        >
          <AppText numberOfLines={2} style={[styles.label, key === chosen && styles.chosenLabel]}>
            {label}
          </AppText>
          {hint ? (
            <AppText muted numberOfLines={2} style={styles.hint}>
              {hint}
            </AppText>
          ) : null}
        </Tappable>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  choice: {
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.xs,
    paddingVertical: 6,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  hovered: { borderColor: colors.hover },
  label: { fontSize: fontSize.body, fontWeight: fontWeight.medium, textAlign: 'center' },
  chosenLabel: { color: colors.brandDark, fontWeight: fontWeight.bold },
  hint: { fontSize: fontSize.caption, lineHeight: 14, textAlign: 'center' },
});
