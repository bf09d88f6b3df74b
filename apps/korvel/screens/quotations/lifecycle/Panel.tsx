import ChevronDown from 'lucide-react-native/icons/chevron-down';
import ChevronUp from 'lucide-react-native/icons/chevron-up';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';

interface PanelProps {
  title: string;
  /** Absent: it always stands open. */
  startsOpen?: boolean;
  children: ReactNode;
}

export function Panel({ title, startsOpen, children }: PanelProps) {
  const [isOpen, setOpen] = useState(startsOpen ?? true);
  const folds = startsOpen !== undefined;
  const heading = (
    <AppText role="heading" style={[atoms.fill, atoms.bold]}>
      {title}
    </AppText>
  );
  return (
    <View style={styles.card}>
      {folds ? (
        <Tappable aria-expanded={isOpen} onPress={() => setOpen(!isOpen)} style={styles.head}>
          {heading}
          {isOpen ? (
            <ChevronUp size={18} color={colors.brand} />
          ) : (
            <ChevronDown size={18} color={colors.brand} />
          )}
        </Tappable>
      ) : (
        <View style={styles.head}>{heading}</View>
      )}
      {isOpen ? <View style={styles.body}>{children}</View> : null}
    </View>
  );
}

interface ChoiceProps {
  label: string;
  isChosen: boolean;
  onPress: () => void;
}

export const Choice = ({ label, isChosen, onPress }: ChoiceProps) => (
  <Tappable {...markChosen(isChosen)} onPress={onPress} style={[styles.choice, isChosen && atoms.chosen]}>
    <AppText style={[atoms.semibold, atoms.centered]}>{label}</AppText>
  </Tappable>
);

const styles = StyleSheet.create({
  card: { borderRadius: radii.lg, ...cardSurface },
  head: { flexDirection: 'row', alignItems: 'center', minHeight: 50, paddingHorizontal: spacing.lg },
  body: { gap: spacing.md, paddingHorizontal: spacing.lg, paddingBottom: spacing.lg },
  choice: {
    flexGrow: 1,
    flexBasis: 100,
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: spacing.sm,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
});
