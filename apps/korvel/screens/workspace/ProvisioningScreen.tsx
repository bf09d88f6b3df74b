import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useKorvelAccess } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import {
  FIRST_STEPS,
  type ProvisioningStep,
  provisionOwnerWorkspace,
} from '@/apps/korvel/services/session/setup/provisioning';
import {
  classifyUserFacingError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { AppText } from '@/ui/AppText';
import { cardSurface } from '@/ui/cardSurface';
import { KitButton } from '@/ui/kit/KitButton';
import { SpinnerRing } from '@/ui/lists/SpinnerRing';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { SetupPage } from './SetupPage';

const READ_RESULT_MS = 600;

export function ProvisioningScreen() {
  const access = useKorvelAccess();
  const { refreshWorkspace } = useBusinessWorkspace();
  const [steps, setSteps] = useState(FIRST_STEPS);
  const [error, setError] = useState<UserFacingError | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  const isComplete = steps.every((step) => step.status === 'done');

  const tell = (told: ProvisioningStep) =>
    setSteps((current) => current.map((step) => (step.id === told.id ? told : step)));

  const run = useEffectEvent(async (wasLeft: () => boolean) => {
    try {
      const begun = await provisionOwnerWorkspace(tell, wasLeft);
      if (wasLeft()) return;
      if (!begun) return await replaceRoute('/korvel/no-account');
      refreshWorkspace();
      access?.refreshAccess();
      await new Promise((resolve) => setTimeout(resolve, READ_RESULT_MS));
      if (!wasLeft()) await replaceRoute('/korvel/dashboard');
    } catch (failure) {
      if (wasLeft()) return;
      setSteps((current) =>
        current.map((step) => (step.status === 'active' ? { ...step, status: 'error' } : step)),
      );
      setHasFailed(true);
      setError(classifyUserFacingError(failure, 'Provisioning could not complete.'));
    }
  });

  useEffect(() => {
    let left = false;
    run(() => left);
    return () => {
      left = true;
    };
  }, []);

  return (
    <SetupPage maxWidth={512}>
      <View style={styles.card}>
        <View aria-live="polite" style={styles.words}>
          <AppText variant="title" role="heading">
            {isComplete ? "You're all set!" : 'Setting up your workspace…'}
          </AppText>
          <AppText muted>
            {isComplete
              ? 'Your business is ready. Opening your dashboard now.'
              : 'This only takes a moment. Please stay on this screen.'}
          </AppText>
        </View>
        <View role="list" style={styles.steps}>
          {steps.map((step) => (
            <StepRow key={step.id} step={step} />
          ))}
        </View>
      </View>
      {error ? (
        <UserFacingErrorCard
          {...error}
          reportContext={{ route: '/korvel/provisioning', role: 'owner' }}
          onDismiss={() => setError(null)}
        />
      ) : null}
      {hasFailed ? (
        <KitButton label="Back to Login" tone="secondary" onPress={() => replaceRoute('/korvel/login')} />
      ) : null}
    </SetupPage>
  );
}

const marks = { pending: '', active: '', done: '✓', error: '✕' };

function StepRow({ step: { label, status } }: { step: ProvisioningStep }) {
  return (
    <View role="listitem" style={styles.step}>
      {status === 'active' ? (
        <SpinnerRing diameter={28} thickness={3} color={colors.brand} trackColor={colors.borderStrong} />
      ) : (
        <View
          style={[styles.mark, status === 'done' && styles.markDone, status === 'error' && styles.markError]}
        >
          <AppText translate={false} style={[styles.sign, status === 'error' && styles.signError]}>
            {marks[status]}
          </AppText>
        </View>
      )}
      <AppText style={[styles.label, labelStyles[status]]}>{label}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    gap: spacing.xl,
    padding: spacing.xxl,
    borderRadius: radii.xl,
    ...cardSurface,
  },
  words: { gap: spacing.xs },
  steps: { gap: spacing.md },
  step: { flexDirection: 'row', alignItems: 'center', gap: spacing.md, minHeight: 32 },
  mark: {
    width: 28,
    height: 28,
    borderRadius: 14,
    borderWidth: 1.5,
    borderColor: colors.borderStrong,
    alignItems: 'center',
    justifyContent: 'center',
  },
  markDone: { backgroundColor: colors.brand, borderColor: colors.brand },
  markError: { backgroundColor: colors.dangerSoft, borderColor: colors.danger },
  sign: { color: colors.textOnBrand, fontSize: 14, lineHeight: 18, fontWeight: fontWeight.bold },
  signError: { color: colors.danger },
  label: { flex: 1, fontSize: 15 },
});

const labelStyles = StyleSheet.create({
  pending: { color: colors.textMuted },
  active: { color: colors.brand, fontWeight: fontWeight.bold },
  done: { fontWeight: fontWeight.medium },
  error: { color: colors.danger, fontWeight: fontWeight.medium },
});
