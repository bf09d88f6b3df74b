import type { LucideIcon } from 'lucide-react-native';
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';

export const RowCard = ({ children }: { children: ReactNode }) => <View style={styles.card}>{children}</View>;

export interface ActionRowProps {
  icon: LucideIcon;
  title: string;
  text: string;
  /** False for names, times and sizes. */
  translate?: boolean;
  disabled?: boolean;
  right?: ReactNode;
  onPress: () => void;
}

export const ActionRow = ({
  icon: Icon,
  title,
  text,
  translate,
  disabled,
  right,
  onPress,
}: ActionRowProps) => (
  <Tappable
    disabled={disabled}
    onPress={onPress}
    hoveredStyle={atoms.softer}
    style={[styles.row, disabled && styles.disabled]}
  >
    <View aria-hidden style={styles.bubble}>
      <Icon size={22} strokeWidth={1.8} color="#1D4FC7" />
    </View>
    <View style={atoms.words}>
      <AppText translate={translate} style={atoms.semibold}>
        {title}
      </AppText>
      <AppText muted translate={translate} style={styles.text}>
        {text}
      </AppText>
    </View>
    {right ?? <ChevronRight size={18} color={colors.textMuted} />}
  </Tappable>
);

const styles = StyleSheet.create({
  card: { ...cardSurface, borderRadius: radii.xl, overflow: 'hidden' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 64,
    paddingVertical: spacing.md,
    paddingHorizontal: spacing.lg,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  disabled: { opacity: 0.55 },
  bubble: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    backgroundColor: '#EAF1FF',
  },
  text: { fontSize: 12.5, lineHeight: 17 },
});
