import { useState } from 'react';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';
import { AuthorizationLayer, type AuthorizationProps } from './AuthorizationLayer';

/**
 * Asks for the password of an owner who is signed in and has no PIN yet. None is chosen here: a cashier would
 * choose it.
 */
export function OwnerPasswordPrompt({ verify, onAuthorized, ...asked }: AuthorizationProps) {
  const [password, setPassword] = useState('');
  const [error, setError] = useState('');
  const { action, act } = useAction<'proceed'>();
  const proceed = () =>
    act('proceed', async () => {
      try {
        if (await verify(password)) onAuthorized();
        else setError('That password is not right.');
      } catch (failure) {
        setError(failure instanceof Error ? failure.message : 'Try again.');
      }
    });
  return (
    <AuthorizationLayer {...asked}>
      <TextField
        autoFocus
        label="Your password"
        secureTextEntry
        autoComplete="off"
        value={password}
        onChangeText={(text) => {
          setError('');
          setPassword(text);
        }}
        onSubmitEditing={proceed}
        error={error}
      />
      <KitButton label="Proceed as Owner" busy={action !== null} disabled={!password} onPress={proceed} />
    </AuthorizationLayer>
  );
}
