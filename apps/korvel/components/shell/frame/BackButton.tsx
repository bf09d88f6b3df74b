import { StyleSheet } from 'react-native';
import { AppText } from '@/ui/AppText';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { ShellIcChevronLeft } from '@/ui/icons/shellIcons';
import { Tappable } from '@/ui/Tappable';
import { fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export interface BackButtonProps {
  ink: string;
  iconSize: number;
  showText: boolean;
  /** The name that a screen reader says. */
  name: string;
  onPress: () => void;
}

export function BackButton({ ink, iconSize, showText, name, onPress }: BackButtonProps) {
  const { ref } = useGuidedTarget('shell:back');
  return (
    <Tappable
      ref={ref}
      aria-label={name}
      onPress={onPress}
      style={[styles.button, showText && styles.withText]}
    >
      <ShellIcChevronLeft color={ink} size={iconSize} />
      {showText ? <AppText style={[styles.text, { color: ink }]}>Back</AppText> : null}
    </Tappable>
  );
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: 44,
    minHeight: 44,
    borderRadius: radii.md,
  },
  withText: { gap: 2, paddingLeft: spacing.xs, paddingRight: spacing.md },
  text: { fontSize: fontSize.bodyLarge, fontWeight: fontWeight.semibold },
});
