import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Fields } from '@/apps/korvel/components/forms/useFields';
import type { OwnerAccess } from '@/apps/korvel/services/session/setup/onboardingRules';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight } from '@/ui/tokens';

export interface OwnerAccessFieldsProps {
  fields: Pick<Fields<OwnerAccess>, 'values' | 'text'>;
  /** The password exists already, and is only asked for. */
  isKnown?: boolean;
}

export function OwnerAccessFields({ fields, isKnown }: OwnerAccessFieldsProps) {
  const hasEmail = Boolean(fields.values.email);
  const [isShown, setIsShown] = useState(false);
  const entry = (field: keyof OwnerAccess) => ({
    ...fields.text(field),
    autoCapitalize: 'none' as const,
    autoCorrect: false,
  });
  const passwordKind = isKnown ? 'current-password' : 'new-password';

  return (
    <KitSectionCard>
      <View style={atoms.gapLg}>
        <TextField
          {...entry('email')}
          autoFocus={!hasEmail}
          label="Email"
          placeholder="maria@example.com"
          keyboardType="email-address"
          autoComplete="email"
        />
        <TextField
          {...entry('password')}
          autoFocus={hasEmail}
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
  );
}

const styles = StyleSheet.create({
  show: { color: colors.brand, fontWeight: fontWeight.semibold },
});
