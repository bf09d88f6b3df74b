import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useKorvelAccess } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { SetupPage } from '@/apps/korvel/components/workspace/SetupPage';
import { addOwnerLogin } from '@/apps/korvel/services/session/addOwnerLogin';
import { loadVerifiedKorvelSession } from '@/apps/korvel/services/session/verifiedSession';
import {
  classifyUserFacingError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import {
  type FieldErrors,
  type OwnerAccess,
  validateOwnerAccess,
} from '@/apps/korvel/services/workspace/onboardingRules';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { fontWeight, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { OwnerAccessFields } from './OwnerAccessFields';

/** For an owner who started right away and now wants the business on other devices too. */
export function AddOwnerLogin() {
  const router = useRouter();
  const access = useKorvelAccess();
  const { businessName } = useBusinessWorkspace();
  const [owner, setOwner] = useState<OwnerAccess>({ email: '', password: '', confirmPassword: '' });
  const [fieldErrors, setFieldErrors] = useState<FieldErrors>({});
  const [error, setError] = useState<UserFacingError | null>(null);
  const [progress, setProgress] = useState<'open' | 'added' | 'unconfirmed'>('open');
  const { action, act } = useAction<'add'>();
  const isBusy = action !== null;
  const isDone = progress !== 'open';

  const submit = () => act('add', add);

  async function add() {
    const errors = validateOwnerAccess(owner, false);
    setFieldErrors(errors);
    setError(null);
    if (Object.keys(errors).length > 0) return;
    try {
      const isAdded = await addOwnerLogin(owner);
      const session = await loadVerifiedKorvelSession();
      if (session) access?.adoptUser(session);
      setProgress(isAdded ? 'added' : 'unconfirmed');
    } catch (failure) {
      setError(classifyUserFacingError(failure, 'The email was not added.'));
    }
  }

  const leave = () => (router.canGoBack() ? router.back() : replaceRoute('/korvel/dashboard'));

  return (
    <SetupPage
      maxWidth={520}
      footer={
        <View style={styles.actions}>
          {isDone ? null : <KitButton label="Back" tone="quiet" disabled={isBusy} onPress={leave} />}
          <KitButton
            label={isDone ? 'Back to my business' : 'Save email and password'}
            busy={isBusy}
            onPress={isDone ? leave : submit}
            style={styles.main}
          />
        </View>
      }
    >
      <View style={styles.heading}>
        <AppText variant="title" role="heading">
          {isDone ? 'You can log in anywhere now' : 'Add an email and password'}
        </AppText>
        <AppText muted>Your other phones, tablets and computers then open the same business.</AppText>
      </View>
      {error ? (
        <UserFacingErrorCard
          {...error}
          reportContext={{ route: '/korvel/onboarding', role: 'owner' }}
          onDismiss={() => setError(null)}
        />
      ) : null}
      {isDone ? (
        <KitSectionCard>
          <AppText translate={false} style={styles.name}>
            {businessName}
          </AppText>
          <AppText translate={false}>{owner.email.trim().toLowerCase()}</AppText>
          {progress === 'unconfirmed' ? (
            <AppText muted>Open the link in the email that was just sent to you, then log in.</AppText>
          ) : null}
        </KitSectionCard>
      ) : (
        <OwnerAccessFields
          owner={owner}
          errors={fieldErrors}
          onSubmit={submit}
          onChange={(field, text) => {
            setOwner((current) => ({ ...current, [field]: text }));
            setFieldErrors((current) => ({ ...current, [field]: undefined }));
          }}
        />
      )}
    </SetupPage>
  );
}

const styles = StyleSheet.create({
  heading: { gap: spacing.xs },
  actions: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  main: { flex: 1 },
  name: { fontWeight: fontWeight.medium },
});
