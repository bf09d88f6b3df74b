import { StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { AppText } from '@/ui/AppText';
import { Tappable } from '@/ui/Tappable';
import { fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export interface MessengerShareButtonProps {
  label?: string;
  disabled?: boolean;
  onPress: () => void;
}

export function MessengerShareButton({
  label = 'Share to Messenger',
  disabled = false,
  onPress,
}: MessengerShareButtonProps) {
  return (
    <Tappable
      disabled={disabled}
      onPress={onPress}
      pressedStyle={styles.pressed}
      style={[styles.button, disabled && styles.disabled]}
    >
      <View style={styles.shell}>
        <Svg width={16} height={16} viewBox="0 0 24 24" aria-hidden>
          <Path
            fillRule="evenodd"
            fill="#FFFFFF"
            d="M12 2C6.3 2 2 6.1 2 11.5c0 2.9 1.2 5.3 3.2 7V22l3.1-1.7c1.1.4 2.4.6 3.7.6 5.7 0 10-4.1 10-9.4S17.700 2 12 2zM6 14.200l5-5.300 2.600 2.600 4.400-2.600-5 5.300-2.600-2.600z"
          />
        </Svg>
      </View>
      <AppText style={styles.label}>{label}</AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  button: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    backgroundColor: '#087CF0',
    boxShadow: '0 4px 12px rgba(8,124,240,0.28)',
  },
  pressed: { opacity: 0.82, transform: [{ scale: 0.99 }] },
  disabled: { opacity: 0.42 },
  shell: {
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.pill,
    backgroundColor: 'rgba(255,255,255,0.2)',
  },
  label: { color: '#FFFFFF', fontSize: fontSize.caption, fontWeight: fontWeight.bold },
});
