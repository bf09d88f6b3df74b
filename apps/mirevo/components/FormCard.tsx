import type { ReactNode } from 'react';
import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { AppText } from '@/ui/AppText';
import { Button } from '@/ui/planner/Button';
import { Card } from '@/ui/planner/Card';
import { readableInk } from '@/ui/planner/readableInk';
import { PlannerField, type PlannerFieldProps } from './PlannerField';

export interface FormCardProps {
  fields: ReactNode;
  refusal: string | null;
  isSending: boolean;
  sendLabel: string;
  onSend: () => void;
  /** Other ways on. */
  children?: ReactNode;
}

export function FormCard({ fields, refusal, isSending, sendLabel, onSend, children }: FormCardProps) {
  const { colors } = useAppTheme().theme;
  return (
    <Card>
      {fields}
      {refusal ? (
        <AppText role="alert" style={{ color: readableInk(colors.danger, colors.surface) }}>
          {refusal}
        </AppText>
      ) : null}
      <Button onPress={onSend}>{isSending ? 'Please wait…' : sendLabel}</Button>
      {children}
    </Card>
  );
}

type FieldProps = Pick<PlannerFieldProps, 'value' | 'onChangeText'>;

export function EmailField(field: FieldProps) {
  return (
    <PlannerField
      {...field}
      label="Email"
      inputMode="email"
      autoCapitalize="none"
      autoCorrect={false}
      autoComplete="email"
    />
  );
}

export function PasswordField({ isNew = false, ...field }: FieldProps & { isNew?: boolean }) {
  return (
    <PlannerField
      {...field}
      label="Password"
      secureTextEntry
      autoCapitalize="none"
      autoComplete={isNew ? 'new-password' : 'current-password'}
    />
  );
}
