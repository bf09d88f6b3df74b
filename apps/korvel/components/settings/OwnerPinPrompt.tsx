import type { ReactNode } from 'react';
import { KitButton } from '@/ui/kit/KitButton';
import { AuthorizationLayer, type AuthorizationProps } from './AuthorizationLayer';
import { PinPad } from './PinPad';
import { SHORTEST_PIN, usePinEntry } from './usePinEntry';

export interface OwnerPinPromptProps extends AuthorizationProps {
  onWrong?: () => void;
  /** A wrong PIN of four digits is answered by a press, and customers wait no longer. */
  confirms?: boolean;
  /** Another way to the same end. */
  children?: ReactNode;
}

export function OwnerPinPrompt({
  verify,
  onAuthorized,
  onWrong,
  confirms,
  children,
  ...asked
}: OwnerPinPromptProps) {
  const entry = usePinEntry({ verify, onAuthorized, onWrong });
  return (
    <AuthorizationLayer {...asked}>
      <PinPad takesFocus entry={entry} />
      {confirms ? (
        <KitButton label="Confirm" disabled={entry.digits < SHORTEST_PIN} onPress={entry.finish} />
      ) : null}
      {children}
    </AuthorizationLayer>
  );
}
