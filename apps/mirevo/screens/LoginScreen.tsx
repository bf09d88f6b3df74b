import { router } from 'expo-router';
import { useState } from 'react';
import { signInWithEmail } from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { ForgetsNote } from '@/apps/mirevo/components/ForgetsNote';
import { EmailField, FormCard, PasswordField } from '@/apps/mirevo/components/FormCard';
import { PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { useCloudForm } from '@/apps/mirevo/components/useCloudForm';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { notify } from '@/platform/device/dialogs';
import { Button } from '@/ui/planner/Button';

const { plannerDemo } = buildSettings;

export function LoginScreen() {
  const [email, setEmail] = useState(plannerDemo.email ?? '');
  const [password, setPassword] = useState(plannerDemo.password ?? '');
  const { send, ...form } = useCloudForm();

  async function logIn() {
    await signInWithEmail(email, password);
    void notify('Logged in');
    router.replace('/korvel');
  }

  return (
    <PlannerPage back title="Login">
      <FormCard
        {...form}
        fields={
          <>
            <EmailField value={email} onChangeText={setEmail} />
            <PasswordField value={password} onChangeText={setPassword} />
          </>
        }
        sendLabel="Login"
        onSend={() => send(logIn)}
      >
        <Button variant="secondary" onPress={() => router.push('/auth/signup')}>
          Create account
        </Button>
        <Button variant="ghost" onPress={() => router.push('/auth/forgot-password')}>
          Forgot password
        </Button>
        <ForgetsNote />
      </FormCard>
    </PlannerPage>
  );
}
