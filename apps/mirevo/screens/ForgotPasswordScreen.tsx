import { router } from 'expo-router';
import { useState } from 'react';
import {
  resetPasswordWithRecoveryCode,
  sendPasswordReset,
} from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import {
  checkCodeEntry,
  describeCodeFailure,
  keepCodeDigits,
} from '@/apps/korvel/services/session/login/passwordRecovery';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { EmailField, FormCard, PasswordField } from '@/apps/mirevo/components/FormCard';
import { PlannerField } from '@/apps/mirevo/components/PlannerField';
import { PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { useCloudForm } from '@/apps/mirevo/components/useCloudForm';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { notify } from '@/platform/device/dialogs';

export function ForgotPasswordScreen() {
  const [email, setEmail] = useState(buildSettings.plannerDemo.email ?? '');
  const [isRequested, setIsRequested] = useState(false);
  const { send, ...form } = useCloudForm();

  async function request() {
    await sendPasswordReset(email);
    setIsRequested(true);
    void notify('Reset requested', 'Enter the 6-digit code from the reset email.');
  }

  return (
    <PlannerPage back title="Forgot password">
      <FormCard
        {...form}
        fields={<EmailField value={email} onChangeText={setEmail} />}
        sendLabel="Send reset email"
        onSend={() => send(request)}
      />
      {isRequested ? <NewPassword email={email} /> : null}
    </PlannerPage>
  );
}

function NewPassword({ email }: { email: string }) {
  const [code, setCode] = useState('');
  const [password, setPassword] = useState('');
  const { send, ...form } = useCloudForm();

  async function save() {
    const wrong = checkCodeEntry({ code, password, confirmation: password });
    const problem = wrong.code ?? wrong.password;
    if (problem) throw new UserActionError(problem);
    await resetPasswordWithRecoveryCode(email, code, password).catch((failure: unknown) => {
      throw new UserActionError(describeCodeFailure(failure));
    });
    void notify('Password changed');
    router.replace('/auth/login');
  }

  return (
    <FormCard
      {...form}
      fields={
        <>
          <PlannerField
            label="Code"
            inputMode="numeric"
            autoComplete="one-time-code"
            value={code}
            onChangeText={(text) => setCode(keepCodeDigits(text))}
          />
          <PasswordField isNew value={password} onChangeText={setPassword} />
        </>
      }
      sendLabel="Save new password"
      onSend={() => send(save)}
    />
  );
}
