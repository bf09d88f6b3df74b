import { useRef, useState } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import type { FieldErrors, OwnerAccess } from '@/apps/korvel/services/workspace/onboardingRules';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, spacing } from '@/ui/tokens';

export interface OwnerAccessFieldsProps {
  owner: OwnerAccess;
  onChange: (field: keyof OwnerAccess, text: string) => void;
  errors: FieldErrors;
  /** Of the form, which brings the first wrong field into focus. */
  register?: (field: keyof OwnerAccess, input: TextInput | null) => void;
  /** By the keyboard, from the last field. */
  onSubmit: () => void;
  /** The password exists already, and is only asked for. */
  isKnown?: boolean;
}

export function OwnerAccessFields(props: OwnerAccessFieldsProps) {
  const { owner, onChange, errors, register, onSubmit, isKnown } = props;
  const inputs = useRef<Partial<Record<keyof OwnerAccess, TextInput | null>>>({});
  const [isShown, setIsShown] = useState(false);
  const entry = (field: keyof OwnerAccess) => ({
    value: owner[field],
    onChangeText: (text: string) => onChange(field, text),
    error: errors[field],
    ref: (input: TextInput | null) => {
      inputs.current[field] = input;
      register?.(field, input);
    },
    autoCapitalize: 'none' as const,
    autoCorrect: false,
  });
  const goesTo = (next: keyof OwnerAccess) => ({
    returnKeyType: 'next' as const,
    submitBehavior: 'submit' as const,
    onSubmitEditing: () => inputs.current[next]?.focus(),
  });
  const passwordKind = isKnown ? 'current-password' : 'new-password';

  return (
    <KitSectionCard>
      <View style={styles.fields}>
        <TextField
          {...entry('email')}
          {...goesTo('password')}
          autoFocus={!owner.email}
          label="Email"
          placeholder="maria@example.com"
          keyboardType="email-address"
          autoComplete="email"
        />
        <TextField
          {...entry('password')}
          {...goesTo('confirmPassword')}
          autoFocus={Boolean(owner.email)}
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
          returnKeyType="done"
          onSubmitEditing={onSubmit}
          label="Password again"
          secureTextEntry={!isShown}
          autoComplete={passwordKind}
        />
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  fields: { gap: spacing.lg },
  show: { color: colors.brand, fontWeight: fontWeight.semibold },
});
