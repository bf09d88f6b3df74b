import type { ReactNode, Ref } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { SpinnerRing } from '@/ui/lists/SpinnerRing';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, sizing, spacing } from '@/ui/tokens';

export interface KitButtonProps {
  label: string;
  onPress: () => void;
  tone?: 'primary' | 'secondary' | 'danger' | 'quiet';
  /** In place of the brand colour. */
  accent?: string;
  icon?: ReactNode;
  /** Turns a ring in place of the icon and takes no press. */
  busy?: boolean;
  disabled?: boolean;
  /** 40 high instead of 48. */
  compact?: boolean;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
  testID?: string;
  ref?: Ref<View>;
}

export function KitButton({
  label,
  onPress,
  tone = 'primary',
  accent = colors.brand,
  icon,
  busy = false,
  disabled = false,
  compact = false,
  style,
  accessibilityLabel,
  testID,
  ref,
}: KitButtonProps) {
  const filled = tone === 'primary' || tone === 'danger';
  const ink = filled ? colors.textOnBrand : accent;
  return (
    <Tappable
      ref={ref}
      onPress={onPress}
      disabled={disabled || busy}
      aria-busy={busy}
      aria-label={accessibilityLabel}
      testID={testID}
      hitSlop={compact ? 4 : undefined}
      hoveredStyle={filled ? styles.filledHovered : atoms.softer}
      pressedStyle={filled ? styles.filledPressed : styles.pressed}
      style={[
        styles.button,
        compact && styles.compact,
        tone === 'primary' && { backgroundColor: accent, borderColor: accent },
        tone === 'secondary' && styles.secondary,
        tone === 'danger' && styles.danger,
        disabled && !busy && styles.disabled,
        style,
      ]}
    >
      {busy ? (
        <SpinnerRing
          diameter={18}
          thickness={2}
          color={ink}
          trackColor={filled ? 'rgba(255,255,255,0.32)' : colors.borderStrong}
        />
      ) : icon ? (
        <View>{icon}</View>
      ) : null}
      <AppText
        numberOfLines={1}
        adjustsFontSizeToFit
        minimumFontScale={0.75}
        style={[styles.label, compact && styles.labelCompact, { color: ink }]}
      >
        {label}
      </AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  button: {
    minHeight: sizing.buttonHeight,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.xl,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: 'transparent',
  },
  compact: { minHeight: sizing.controlHeight, paddingHorizontal: spacing.lg },
  secondary: { backgroundColor: colors.surface, borderColor: colors.borderStrong },
  danger: { backgroundColor: colors.danger, borderColor: colors.danger },
  disabled: { opacity: 0.45 },
  // A wide button that shrank like a tile would jump.
  pressed: { opacity: 0.84, transform: [{ scale: 0.98 }] },
  // Never see-through: what lies behind a button would be read through its words.
  filledPressed: { filter: 'brightness(0.85)', transform: [{ scale: 0.98 }] },
  filledHovered: { filter: 'brightness(0.93)' },
  label: {
    flexShrink: 1,
    minWidth: 0,
    fontSize: fontSize.subtitle,
    fontWeight: fontWeight.semibold,
    textAlign: 'center',
  },
  labelCompact: { fontSize: fontSize.body },
});
