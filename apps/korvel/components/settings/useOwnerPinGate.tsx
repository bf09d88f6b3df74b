import { type ReactNode, useRef, useState } from 'react';
import {
  isOwnerPinRequired,
  OWNER_PIN_ACTION_LABELS,
  type OwnerPinAction,
  type OwnerPinGateContext,
  recordPinOverride,
} from '@/apps/korvel/services/settings/ownerPinPolicy';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { OwnerPinPrompt } from './OwnerPinPrompt';

interface Request {
  action: OwnerPinAction;
  context: OwnerPinGateContext;
  answer: (isAuthorized: boolean) => void;
}

export interface OwnerPinGate {
  /** True at once where no PIN is asked for; else as the owner decides. */
  requireOwnerPin: (action: OwnerPinAction, context?: OwnerPinGateContext) => Promise<boolean>;
  /** Belongs among the content of the screen. */
  pinPromptElement: ReactNode;
}

/** Asks for the owner's PIN before whatever the owner has reserved. */
export function useOwnerPinGate(ofScreen: OwnerPinGateContext): OwnerPinGate {
  const say = useVisibleText();
  const [request, setRequest] = useState<Request | null>(null);
  const open = useRef<Request>(null);

  function close(isAuthorized: boolean) {
    open.current?.answer(isAuthorized);
    open.current = null;
    setRequest(null);
  }

  async function requireOwnerPin(action: OwnerPinAction, context: OwnerPinGateContext = {}) {
    if (!(await isOwnerPinRequired(action)) || !(await hasVoidPin())) return true;
    return new Promise<boolean>((answer) => {
      // Whoever asked before must not wait for ever.
      open.current?.answer(false);
      open.current = { action, context, answer };
      setRequest(open.current);
    });
  }

  const pinPromptElement = request ? (
    <OwnerPinPrompt
      key={request.action}
      title="Owner Authorization"
      text={say('Enter the Owner PIN to authorize: {action}.').replace(
        '{action}',
        say(OWNER_PIN_ACTION_LABELS[request.action]),
      )}
      verify={async (pin) => (await verifyVoidPin(pin)).authorized}
      onAuthorized={() => {
        void recordPinOverride(request.action, { ...ofScreen, ...request.context }).catch(() => undefined);
        close(true);
      }}
      onCancel={() => close(false)}
    />
  ) : null;
  return { requireOwnerPin, pinPromptElement };
}
