import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { fieldLook } from '@/ui/forms/fieldLook';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';

interface ChoiceChipsProps {
  label?: string;
  options: readonly string[];
  chosen: string;
  onChoose: (option: string) => void;
  error?: string;
  /** Somebody's own words stay as they are. */
  translate?: boolean;
}

/** A few answers of which one holds, each a tap away. */
export const ChoiceChips = ({ label, options, chosen, onChoose, error, translate }: ChoiceChipsProps) => (
  <View style={styles.column}>
    {label ? (
      <AppText translate={translate} style={fieldLook.label}>
        {label}
      </AppText>
    ) : null}
    <View style={atoms.wrap}>
      {options.map((option) => (
        <Tappable
          key={option}
          {...markChosen(option === chosen)}
          onPress={() => onChoose(option)}
          hoveredStyle={atoms.softer}
          style={[styles.chip, option === chosen && atoms.chosen]}
        >
          <AppText translate={translate} numberOfLines={1} style={atoms.semibold}>
            {option}
          </AppText>
        </Tappable>
      ))}
    </View>
    {error ? <AppText style={atoms.danger}>{error}</AppText> : null}
  </View>
);

const styles = StyleSheet.create({
  column: { gap: 5 },
  chip: {
    minHeight: 44,
    maxWidth: '100%',
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
});
