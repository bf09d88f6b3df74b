import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import Svg, { Circle, Path } from 'react-native-svg';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { ownerPhonePairingService } from '@/apps/korvel/services/pairing/ownerPhonePairingService';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

export interface BlockedScreenProps {
  title: string;
  message?: string;
  actionLabel?: string;
  onPress: () => void;
  /** Leads to the login, for whoever may come in with their own account. */
  onLogIn?: () => void;
  /** Takes the account of an owner back to this device, after it has moved. */
  ownerTakeover?: { session: KorvelSession; onRecovered: () => void };
}

const TAKEOVER_FAILED = 'Could not move owner access. Check the connection and try again.';

export function BlockedScreen({
  title,
  message,
  actionLabel = 'Back to Login',
  onPress,
  onLogIn,
  ownerTakeover,
}: BlockedScreenProps) {
  const { action, act } = useAction<'takeOver'>();
  const [takeoverError, setTakeoverError] = useState('');

  async function takeOver({ session, onRecovered }: NonNullable<typeof ownerTakeover>) {
    setTakeoverError('');
    try {
      await ownerPhonePairingService.takeover(session);
      // The check that follows puts another view in the place of this card.
      onRecovered();
    } catch (error) {
      setTakeoverError((error instanceof Error && error.message) || TAKEOVER_FAILED);
    }
  }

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
        {takeoverError ? (
          <AppText aria-live="polite" style={styles.error}>
            {takeoverError}
          </AppText>
        ) : null}
        <View style={styles.actions}>
          {ownerTakeover ? (
            <KitButton
              label={action ? 'Moving owner access…' : 'Use owner account on this device'}
              onPress={() => act('takeOver', () => takeOver(ownerTakeover))}
              busy={action !== null}
            />
          ) : null}
          {onLogIn ? <KitButton label="Log in" onPress={onLogIn} /> : null}
          <KitButton
            label={actionLabel}
            onPress={onPress}
            tone={ownerTakeover || onLogIn ? 'secondary' : 'primary'}
          />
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
  error: { marginTop: spacing.md, color: colors.danger, textAlign: 'center' },
  actions: { alignSelf: 'stretch', gap: spacing.md, marginTop: spacing.xxl },
});
