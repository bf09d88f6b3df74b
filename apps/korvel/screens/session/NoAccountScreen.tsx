import Search from 'lucide-react-native/icons/search';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { pushRoute, replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { signOutCurrentUser } from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton, type KitButtonProps } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { SignInCard, useSignInAccent } from './SignInCard';

const onboardingRoute = (email?: string) =>
  email ? `/korvel/onboarding?email=${encodeURIComponent(email)}` : '/korvel/onboarding';

/** Shown to somebody who is signed in and works nowhere yet. */
export function NoAccountFoundScreen({ email }: { email?: string }) {
  const accent = useSignInAccent();
  const [isLeaving, setIsLeaving] = useState(false);

  async function changeAccount() {
    setIsLeaving(true);
    await signOutCurrentUser().catch(() => undefined);
    await replaceRoute('/korvel/login');
  }

  return (
    <SignInCard
      title="No Workspace Found"
      text={
        <>
          {email ? (
            <View style={styles.badge}>
              <AppText translate={false} numberOfLines={1} style={styles.email}>
                {email}
              </AppText>
            </View>
          ) : null}
          <AppText muted>This account isn't linked to a Korvel workspace yet.</AppText>
        </>
      }
      picture={
        <View aria-hidden style={styles.picture}>
          <Search size={26} color={accent} strokeWidth={2.2} />
        </View>
      }
    >
      <Option
        title="Are you a new owner?"
        text="Create your business and first branch. It only takes a minute."
        label="Create a Business →"
        accent={accent}
        onPress={() => void replaceRoute(onboardingRoute(email))}
      />
      <View style={styles.divider} />
      <Option
        title="Were you invited?"
        text="Ask your owner to send an invitation to this email address. You'll be able to sign in once they've added you."
        label="I Have an Invitation Code"
        tone="secondary"
        accent={accent}
        onPress={() => void pushRoute('/korvel/accept-invitation')}
      />
      <View style={styles.divider} />
      <KitButton
        label="Log in with a different account"
        tone="quiet"
        accent={accent}
        busy={isLeaving}
        onPress={changeAccount}
      />
    </SignInCard>
  );
}

function Option({ title, text, ...button }: KitButtonProps & { title: string; text: string }) {
  return (
    <View style={atoms.gapMd}>
      <View>
        <AppText role="heading" aria-level={2} style={styles.question}>
          {title}
        </AppText>
        <AppText muted style={styles.answer}>
          {text}
        </AppText>
      </View>
      <KitButton {...button} />
    </View>
  );
}

const styles = StyleSheet.create({
  picture: {
    width: 56,
    height: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 18,
    backgroundColor: colors.accentSoft,
  },
  badge: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    marginVertical: spacing.xs,
    paddingHorizontal: spacing.md,
    paddingVertical: 5,
    borderRadius: radii.pill,
    backgroundColor: colors.accentSoft,
  },
  email: { fontSize: 14, lineHeight: 19, fontWeight: fontWeight.semibold },
  question: { fontSize: 17, lineHeight: 23, fontWeight: fontWeight.bold },
  answer: { fontSize: 14, lineHeight: 20 },
  divider: { height: 1, backgroundColor: colors.border },
});
