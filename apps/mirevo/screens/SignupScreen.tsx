/*
 * Collects a name, an email and a password, creates the cloud account with them and goes on to the
 * dashboard. The fields live in this component, while sending runs through the shared cloud form,
 * whose remaining props are passed on to the card.
 */
import { router } from 'expo-router';
import { useState } from 'react';
import { signUpWithEmail } from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { EmailField, FormCard, PasswordField } from '@/apps/mirevo/components/FormCard';
import { PlannerField } from '@/apps/mirevo/components/PlannerField';
import { PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { useCloudForm } from '@/apps/mirevo/components/useCloudForm';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';

export function SignupScreen() {
  const [fullName, setFullName] = useState('');
  const [email, setEmail] = useState('');
  // Always the person's own: one that came with the app would open the account to everybody who has the app.
  const [password, setPassword] = useState('');
  const { send, ...form } = useCloudForm();

  // A failed sign-up throws before the notice and the change of route, so the form stays and the
  // failure reaches send. Without a session the notice also asks for the email to be confirmed;
  // the dashboard opens either way, without waiting for the notice.
  async function signUp() {
    const { session } = await signUpWithEmail(email, password, fullName);
    void notify(
      'Account created',
      session ? undefined : fillText('Confirm it with the link that was sent to {email}.', { email }),
    );
    router.replace('/(tabs)/dashboard');
  }

  return (
    <PlannerPage back title="Signup">
      <FormCard
        {...form}
        fields={
          <>
            <PlannerField label="Full name" value={fullName} onChangeText={setFullName} autoComplete="name" />
            <EmailField value={email} onChangeText={setEmail} />
            <PasswordField isNew value={password} onChangeText={setPassword} />
          </>
        }
        sendLabel="Create account"
        onSend={() => send(signUp)}
      />
    </PlannerPage>
  );
}
