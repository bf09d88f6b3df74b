import Minus from 'lucide-react-native/icons/minus';
import Plus from 'lucide-react-native/icons/plus';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export interface EditorSectionProps {
  title: string;
  description?: string;
  opensFirst?: boolean;
  /** Something in it is wrong: it cannot stay closed. */
  isWrong?: boolean;
  /** The name by which the walkthrough finds the section. */
  targetId?: string;
  children: ReactNode;
}

/** A part of a form that most people leave closed. */
export function EditorSection({
  title,
  description,
  opensFirst = false,
  isWrong = false,
  targetId = `button:${title}`,
  children,
}: EditorSectionProps) {
  const [isChosenOpen, setIsChosenOpen] = useState(opensFirst);
  const { ref, onLayout } = useGuidedTarget(targetId);
  const isOpen = isChosenOpen || isWrong;
  const Sign = isOpen ? Minus : Plus;
  return (
    <View ref={ref} onLayout={onLayout} style={[styles.card, isWrong && styles.wrong]}>
      <Tappable
        aria-label={title}
        aria-expanded={isOpen}
        onPress={() => setIsChosenOpen(!isOpen)}
        hoveredStyle={atoms.softer}
        style={styles.header}
      >
        <View style={atoms.fill}>
          <AppText style={styles.title}>{title}</AppText>
          {description ? (
            <AppText muted numberOfLines={2} style={styles.description}>
              {description}
            </AppText>
          ) : null}
        </View>
        <Sign size={18} color={colors.brand} />
      </Tappable>
      {isOpen ? <View style={styles.body}>{children}</View> : null}
    </View>
  );
}

/** Fields that stand side by side where there is room. */
export const FieldRow = ({ children }: { children: ReactNode }) => (
  <View style={atoms.wrapMd}>{children}</View>
);
export const RowField = ({ children, share = 1 }: { children: ReactNode; share?: number }) => (
  <View style={[styles.field, { flexGrow: share }]}>{children}</View>
);

const styles = StyleSheet.create({
  card: {
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  wrong: { borderColor: colors.danger },
  header: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
  },
  title: { fontSize: fontSize.bodyLarge, fontWeight: fontWeight.semibold },
  description: { fontSize: 12, lineHeight: 16 },
  body: { gap: spacing.md, padding: spacing.md, paddingTop: spacing.xs },
  field: { flexBasis: 130, minWidth: 0 },
});
