import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useKorvelAccess } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { SetupPage } from '@/apps/korvel/screens/workspace/SetupPage';
import { addOwnerLogin } from '@/apps/korvel/services/session/accounts/addOwnerLogin';
import { type OwnerAccess, validateOwnerAccess } from '@/apps/korvel/services/session/setup/onboardingRules';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { fontWeight } from '@/ui/tokens';
import { OwnerAccessFields } from './OwnerAccessFields';

/** Adds a login for an owner who started right away and now wants the business on other devices too. */
export function AddOwnerLogin() {
  const router = useRouter();
  const access = useKorvelAccess();
  const { businessName } = useBusinessWorkspace();
  const [progress, setProgress] = useState<'open' | 'added' | 'unconfirmed'>('open');
  const isDone = progress !== 'open';
  const form = useForm<OwnerAccess>({
    start: { email: '', password: '', confirmPassword: '' },
    check: (owner) => validateOwnerAccess(owner, false),
    failedTitle: 'The email was not added.',
    async save(owner) {
      const isAdded = await addOwnerLogin(owner);
      const session = await loadVerifiedKorvelSession();
      if (session) access?.adoptUser(session);
      setProgress(isAdded ? 'added' : 'unconfirmed');
    },
  });

  const leave = () => (router.canGoBack() ? router.back() : replaceRoute('/korvel/dashboard'));

  return (
    <SetupPage
      maxWidth={520}
      footer={
        <View style={atoms.line}>
          {isDone ? null : <KitButton label="Back" tone="quiet" disabled={form.isSaving} onPress={leave} />}
          <KitButton
            label={isDone ? 'Back to my business' : 'Save email and password'}
            busy={form.isSaving}
            onPress={isDone ? leave : form.submit}
            style={atoms.grow}
          />
        </View>
      }
    >
      <View style={atoms.gapXs}>
        <AppText variant="title" role="heading">
          {isDone ? 'You can log in anywhere now' : 'Add an email and password'}
        </AppText>
        <AppText muted>Your other phones, tablets and computers then open the same business.</AppText>
      </View>
      {form.failure ? (
        <UserFacingErrorCard
          {...form.failure}
          reportContext={{ route: '/korvel/onboarding', role: 'owner' }}
          onDismiss={form.dismissFailure}
        />
      ) : null}
      {isDone ? (
        <KitSectionCard>
          <AppText translate={false} style={styles.name}>
            {businessName}
          </AppText>
          <AppText translate={false}>{form.values.email.trim().toLowerCase()}</AppText>
          {progress === 'unconfirmed' ? (
            <AppText muted>Open the link in the email that was just sent to you, then log in.</AppText>
          ) : null}
        </KitSectionCard>
      ) : (
        <OwnerAccessFields fields={form} />
      )}
    </SetupPage>
  );
}

const styles = StyleSheet.create({
  name: { fontWeight: fontWeight.medium },
});
