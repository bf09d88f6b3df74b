import type { ReactNode } from 'react';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { PIN_REPLACED, pinInPlaceOfOwn } from '@/apps/korvel/services/settings/voidPinService';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { AuthorizationLayer, type AuthorizationProps } from './AuthorizationLayer';
import { PinPad } from './PinPad';
import { SHORTEST_PIN, usePinEntry } from './usePinEntry';

export interface OwnerPinPromptProps extends AuthorizationProps {
  onWrong?: () => void;
  /** A wrong PIN of four digits is answered by a press, and customers wait no longer. */
  confirms?: boolean;
  /** The PIN of somebody on the staff is asked for. */
  isOfStaff?: boolean;
  /** Another way to the same end. */
  children?: ReactNode;
}

export function OwnerPinPrompt({
  verify,
  onAuthorized,
  onWrong,
  confirms,
  isOfStaff = false,
  children,
  ...asked
}: OwnerPinPromptProps) {
  const entry = usePinEntry({ verify, onAuthorized, onWrong });
  const { state, value: other } = useLoaded({
    of: isOfStaff ? undefined : 'device',
    domains: ['settings'],
    load: () => pinInPlaceOfOwn(),
  });
  // Words that come later would move the keys away under the finger.
  if (!isOfStaff && state === 'loading') return null;
  return (
    <AuthorizationLayer {...asked}>
      {other ? <AppText style={atoms.centered}>{PIN_REPLACED}</AppText> : null}
      <PinPad takesFocus entry={entry} />
      {confirms ? (
        <KitButton label="Confirm" disabled={entry.digits < SHORTEST_PIN} onPress={entry.finish} />
      ) : null}
      {children}
    </AuthorizationLayer>
  );
}
