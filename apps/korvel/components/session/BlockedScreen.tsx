import { ScrollView, StyleSheet, View } from 'react-native';
import Svg, { Circle, Path } from 'react-native-svg';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';

export interface BlockedScreenProps {
  title: string;
  message?: string;
  actionLabel?: string;
  onPress: () => void;
  /** Leads to the login, for whoever may come in with their own account. */
  onLogIn?: () => void;
}

export function BlockedScreen({
  title,
  message,
  actionLabel = 'Back to Login',
  onPress,
  onLogIn,
}: BlockedScreenProps) {
  return (
    <ScrollView style={styles.screen} contentContainerStyle={styles.centre}>
      <View style={styles.card}>
        <LockedDoor />
        <AppText variant="title" role="heading" style={atoms.centered}>
          {title}
        </AppText>
        {message ? (
          <AppText muted style={styles.message}>
            {message}
          </AppText>
        ) : null}
        <View style={styles.actions}>
          {onLogIn ? <KitButton label="Log in" onPress={onLogIn} /> : null}
          <KitButton label={actionLabel} onPress={onPress} tone={onLogIn ? 'secondary' : 'primary'} />
        </View>
      </View>
    </ScrollView>
  );
}

function LockedDoor() {
  return (
    <View style={styles.mark} aria-hidden>
      <Svg width={30} height={30} viewBox="0 0 24 24" fill="none">
        <Path
          d="M7.5 10.5V8a4.5 4.5 0 0 1 9 0v2.5M6.8 10.5h10.4a1.8 1.8 0 0 1 1.8 1.8v6.4a1.8 1.8 0 0 1-1.8 1.8H6.8A1.8 1.8 0 0 1 5 18.7v-6.4a1.8 1.8 0 0 1 1.8-1.8z"
          stroke={colors.brand}
          strokeWidth={1.7}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
        <Circle cx={12} cy={15.5} r={1.5} fill={colors.brand} />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.background },
  centre: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: spacing.xl },
  card: {
    width: '100%',
    maxWidth: 440,
    alignItems: 'center',
    paddingHorizontal: spacing.xxl,
    paddingVertical: spacing.xxxl,
    borderRadius: radii.xl,
    ...cardSurface,
  },
  mark: {
    width: 64,
    height: 64,
    marginBottom: spacing.lg,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.pill,
    backgroundColor: colors.accentSoft,
  },
  message: { marginTop: spacing.sm, maxWidth: 340, lineHeight: 21, textAlign: 'center' },
  actions: { alignSelf: 'stretch', gap: spacing.md, marginTop: spacing.xxl },
});
