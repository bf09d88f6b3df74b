import { StyleSheet, View } from 'react-native';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { fontWeight, radii, spacing } from '@/ui/tokens';
import type { Login } from './useLogin';

interface NewBusinessProps {
  login: Login;
  accent: string;
}

export function NewBusinessCard({ login, accent }: NewBusinessProps) {
  return (
    <View style={atoms.gapMd}>
      <View>
        <AppText role="heading" style={styles.title}>
          New here?
        </AppText>
        <AppText muted style={styles.hint}>
          Set up your business in a minute, even without internet.
        </AppText>
      </View>
      <NewBusinessButton login={login} accent={accent} />
      <OtherWaysIn login={login} />
    </View>
  );
}

export function NewBusinessButton({ login, accent }: NewBusinessProps) {
  return (
    <KitButton
      label="Set up a new business"
      tone="secondary"
      accent={accent}
      busy={login.action === 'leave'}
      disabled={login.action !== null}
      onPress={login.startNewWorkspace}
    />
  );
}

const OTHER_WAYS = [
  { text: 'I have an invitation', route: '/korvel/accept-invitation' },
  // A new phone of the shop has nobody to log in: its owner shows a code.
  { text: 'Connect this device by QR', route: '/korvel/branch-qr-scanner' },
] as const;

export function OtherWaysIn({ login }: { login: Login }) {
  return OTHER_WAYS.map(({ text, route }) => (
    <Tappable
      key={route}
      disabled={login.action !== null}
      onPress={() => void pushRoute(route)}
      hitSlop={6}
      style={styles.way}
    >
      <AppText style={atoms.semibold}>{text}</AppText>
    </Tappable>
  ));
}

const styles = StyleSheet.create({
  title: { fontSize: 17, lineHeight: 23, fontWeight: fontWeight.bold },
  hint: { fontSize: 13, lineHeight: 18 },
  way: {
    alignSelf: 'center',
    paddingHorizontal: spacing.md,
    paddingVertical: 6,
    borderRadius: radii.sm,
  },
});
