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
      <InvitationLink login={login} />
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

export function InvitationLink({ login }: { login: Login }) {
  return (
    <Tappable
      disabled={login.action !== null}
      onPress={() => void pushRoute('/korvel/accept-invitation')}
      hitSlop={6}
      style={styles.invitation}
    >
      <AppText style={atoms.semibold}>I have an invitation</AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  title: { fontSize: 17, lineHeight: 23, fontWeight: fontWeight.bold },
  hint: { fontSize: 13, lineHeight: 18 },
  invitation: {
    alignSelf: 'center',
    paddingHorizontal: spacing.md,
    paddingVertical: 6,
    borderRadius: radii.sm,
  },
});
