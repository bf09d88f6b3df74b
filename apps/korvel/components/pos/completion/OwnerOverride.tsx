import { useState } from 'react';
import { isOwnPassword } from '@/apps/korvel/services/session/login/ownPassword';
import type { OwnerProof } from '@/apps/korvel/services/settings/ownerOverride';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';

interface OwnerOverrideProps {
  proof: NonNullable<OwnerProof>;
  isVoiding: boolean;
  onAuthorized: () => Promise<unknown>;
}

/** Where the owner is signed in and has no PIN yet. None is chosen here: a cashier would choose it. */
export function OwnerOverride({ proof, isVoiding, onAuthorized }: OwnerOverrideProps) {
  const [password, setPassword] = useState('');
  const [error, setError] = useState('');
  const { action, act } = useAction<'proceed'>();
  const asksPassword = proof === 'password';

  const proceed = () =>
    act('proceed', async () => {
      if (!asksPassword || (await isOwnPassword(password))) return onAuthorized();
      setError('That password is not right.');
    });

  return (
    <>
      <AppText>You choose one when you hand over the till.</AppText>
      {asksPassword ? (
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
      ) : (
        <AppText>You can proceed now as an owner override.</AppText>
      )}
      <KitButton
        tone="danger"
        label={isVoiding ? 'Voiding…' : 'Proceed as Owner'}
        busy={isVoiding || action !== null}
        disabled={asksPassword && !password}
        onPress={proceed}
      />
    </>
  );
}
