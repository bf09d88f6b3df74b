import { StyleSheet, View } from 'react-native';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { ChoiceMark } from './ChoiceMark';
import { ChoicePill } from './ChoicePill';

export interface ChoiceCardProps {
  title: string;
  description: string;
  notes: readonly string[];
  chosen: boolean;
  vertical: Edition;
  onChoose: () => void;
}

/** One of two ways to do something, with what speaks for it. */
export function ChoiceCard({ title, description, notes, chosen, vertical, onChoose }: ChoiceCardProps) {
  const { accent, soft } = vertical;
  return (
    <Tappable
      role="radio"
      aria-checked={chosen}
      aria-label={title}
      onPress={onChoose}
      style={[styles.card, chosen && { borderColor: accent, backgroundColor: soft }]}
    >
      <ChoiceMark chosen={chosen} accent={accent} />
      <View style={atoms.words}>
        <View style={atoms.lineWrap}>
          <AppText style={styles.title}>{title}</AppText>
          {chosen ? (
            <View style={[styles.selected, { backgroundColor: accent }]}>
              <AppText style={styles.selectedLabel}>SELECTED</AppText>
            </View>
          ) : null}
        </View>
        <AppText muted variant="caption" style={styles.description}>
          {description}
        </AppText>
        <View style={styles.pills}>
          {notes.map((text) => (
            <ChoicePill key={text} label={`✓ ${text}`} soft={chosen ? colors.surface : colors.accentSofter} />
          ))}
        </View>
      </View>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  card: {
    flexGrow: 1,
    flexBasis: 280,
    flexDirection: 'row',
    gap: spacing.md,
    padding: spacing.md,
    borderWidth: 1.5,
    borderColor: colors.border,
    borderRadius: radii.md,
    backgroundColor: colors.surface,
  },
  title: { fontSize: 15, lineHeight: 20, fontWeight: fontWeight.semibold },
  selected: { paddingHorizontal: 7, paddingVertical: 2, borderRadius: radii.pill },
  selectedLabel: { color: colors.textOnBrand, fontSize: 10, lineHeight: 13, fontWeight: fontWeight.bold },
  description: { fontWeight: fontWeight.regular },
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: 4, marginTop: 4 },
});
