import type { ReactNode } from 'react';
import { AuthorizationLayer, type AuthorizationProps } from './AuthorizationLayer';
import { PinPad } from './PinPad';
import { usePinEntry } from './usePinEntry';

export interface OwnerPinPromptProps extends AuthorizationProps {
  onWrong?: () => void;
  /** Another way to the same end. */
  children?: ReactNode;
}

export function OwnerPinPrompt({ verify, onAuthorized, onWrong, children, ...asked }: OwnerPinPromptProps) {
  const entry = usePinEntry({ verify, onAuthorized, onWrong });
  return (
    <AuthorizationLayer {...asked}>
      <PinPad takesFocus entry={entry} />
      {children}
    </AuthorizationLayer>
  );
}
