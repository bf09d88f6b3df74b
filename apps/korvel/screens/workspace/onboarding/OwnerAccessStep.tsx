import { StyleSheet, View } from 'react-native';
import { useGoogleSignIn } from '@/apps/korvel/components/session/useGoogleSignIn';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { OwnerAccessFields } from './OwnerAccessFields';
import { SectionHeader } from './SectionHeader';
import type { OwnerOnboarding } from './useOwnerOnboarding';

export function OwnerAccessStep({ form }: { form: OwnerOnboarding }) {
  const { owner, isAddingBusiness, vertical } = form;
  const hasGoogle = useGoogleSignIn();

  return (
    <View style={styles.step}>
      <SectionHeader
        step={3}
        title={isAddingBusiness ? 'Confirm that it is you' : 'Your owner account'}
        subtitle={
          isAddingBusiness
            ? 'Use the email and password that you already log in with.'
            : 'It is made as soon as there is internet. Until then this device opens your business.'
        }
        vertical={vertical}
      />
      <OwnerAccessFields fields={owner} isKnown={isAddingBusiness} />
      {hasGoogle && !isAddingBusiness ? (
        <KitButton
          label="Continue with Google instead"
          tone="secondary"
          disabled={form.busy}
          onPress={form.continueWithGoogle}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: spacing.lg, width: '100%', maxWidth: 520, alignSelf: 'center' },
});
