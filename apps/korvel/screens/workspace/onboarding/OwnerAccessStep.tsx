import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isGoogleProviderEnabled } from '@/apps/korvel/services/session/cloudAuthService';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { SectionHeader } from './SectionHeader';
import type { OwnerOnboarding } from './useOwnerOnboarding';

export function OwnerAccessStep({ form }: { form: OwnerOnboarding }) {
  const { owner, changeOwner, fieldErrors, isAddingBusiness, vertical } = form;
  const [isShown, setIsShown] = useState(false);
  const hasGoogle = useGoogleSignIn();
  const entry = (field: keyof typeof owner) => ({
    value: owner[field],
    onChangeText: (text: string) => changeOwner(field, text),
    error: fieldErrors[field],
    autoCapitalize: 'none' as const,
    autoCorrect: false,
  });
  const passwordKind = isAddingBusiness ? 'current-password' : 'new-password';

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
      <KitSectionCard>
        <View style={styles.fields}>
          <TextField
            {...entry('email')}
            label="Email"
            placeholder="maria@example.com"
            keyboardType="email-address"
            autoComplete="email"
          />
          <TextField
            {...entry('password')}
            label="Password"
            hint="At least 8 letters and numbers"
            secureTextEntry={!isShown}
            autoComplete={passwordKind}
            right={
              <Tappable aria-pressed={isShown} onPress={() => setIsShown(!isShown)} hitSlop={10}>
                <AppText style={styles.show}>{isShown ? 'Hide' : 'Show'}</AppText>
              </Tappable>
            }
          />
          <TextField
            {...entry('confirmPassword')}
            label="Password again"
            secureTextEntry={!isShown}
            autoComplete={passwordKind}
          />
        </View>
      </KitSectionCard>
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

/** False without a network, and where the business's cloud offers no such sign-in. */
function useGoogleSignIn(): boolean {
  const [isEnabled, setIsEnabled] = useState(false);
  useEffect(() => {
    let left = false;
    isGoogleProviderEnabled().then((enabled) => !left && setIsEnabled(enabled));
    return () => {
      left = true;
    };
  }, []);
  return isEnabled;
}

const styles = StyleSheet.create({
  step: { gap: spacing.lg, width: '100%', maxWidth: 520, alignSelf: 'center' },
  fields: { gap: spacing.lg },
  show: { color: colors.brand, fontWeight: fontWeight.semibold },
});
