import { type ReactNode, useRef, useState } from 'react';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { type Approval, type VoidDeed, whoMayVoid } from '@/apps/korvel/services/sales/rules/whoMayVoid';
import {
  isOwnerPinRequired,
  type OwnerPinGateContext,
  recordPinOverride,
} from '@/apps/korvel/services/settings/ownerPinPolicy';
import { OWNER_PIN_ACTION_LABELS, type OwnerPinAction } from '@/apps/korvel/services/settings/settingsStores';
import { voidAuditService } from '@/apps/korvel/services/settings/voidAuditService';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { notify } from '@/platform/device/dialogs';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { OwnerPasswordPrompt } from './OwnerPasswordPrompt';
import { OwnerPinPrompt } from './OwnerPinPrompt';

interface Request {
  action: OwnerPinAction;
  context: OwnerPinGateContext;
  asksFor: 'pin' | 'password';
  isRight: (typed: string) => Promise<boolean>;
  onWrong?: () => unknown;
  answer: (isAuthorized: boolean) => void;
}

interface VoidContext extends OwnerPinGateContext {
  /** The sale that is voided: whoever guesses at the PIN for it is written down. */
  sale?: Pick<SaleTransaction, 'id' | 'transactionNumber'>;
}

export interface OwnerPinGate {
  /** True at once where no PIN is asked for; else as the owner decides. What takes back is asked with `approveVoid`. */
  requireOwnerPin: (
    action: Exclude<OwnerPinAction, 'voids' | 'refunds'>,
    context?: OwnerPinGateContext,
  ) => Promise<boolean>;
  /** Who allows a void or a refund; undefined where nobody does. */
  approveVoid: (deed: VoidDeed, context?: VoidContext) => Promise<Approval | undefined>;
  /** Belongs among the content of the screen. */
  pinPromptElement: ReactNode;
}

/** Whether the owner has a PIN, and wants to be asked. */
export const asksForPin = async (action: OwnerPinAction): Promise<boolean> =>
  (await isOwnerPinRequired(action)) && (await hasVoidPin());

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

  const ask = (asked: Omit<Request, 'answer'>) =>
    new Promise<boolean>((answer) => {
      // The screen that asked before must not wait for ever.
      open.current?.answer(false);
      open.current = { ...asked, answer };
      setRequest(open.current);
    });

  async function requireOwnerPin(action: OwnerPinAction, context: OwnerPinGateContext = {}) {
    if (!(await asksForPin(action))) return true;
    const isRight = async (pin: string) => (await verifyVoidPin(pin)).authorized;
    return ask({ action, context, asksFor: 'pin', isRight });
  }

  async function approveVoid(deed: VoidDeed, { sale, ...context }: VoidContext = {}) {
    const permission = await whoMayVoid(deed);
    if (permission.answer === 'allowed') return permission.approval;
    if (permission.answer === 'refused') {
      await notify('Not voided', permission.why);
      return undefined;
    }
    let approval: Approval | undefined;
    await ask({
      action: deed === 'refund' ? 'refunds' : 'voids',
      context,
      asksFor: permission.for,
      async isRight(typed) {
        approval = await permission.approve(typed);
        return approval !== undefined;
      },
      onWrong: () =>
        sale && voidAuditService.recordFailedAttempt(sale.id, sale.transactionNumber).catch(() => undefined),
    });
    return approval;
  }

  const Prompt = request?.asksFor === 'password' ? OwnerPasswordPrompt : OwnerPinPrompt;
  const pinPromptElement = request ? (
    <Prompt
      key={request.action}
      title="Owner Authorization"
      text={say(
        request.asksFor === 'pin'
          ? 'Enter the Owner PIN to authorize: {action}.'
          : 'Enter your password to authorize: {action}.',
      ).replace('{action}', say(request.context.asked ?? OWNER_PIN_ACTION_LABELS[request.action]))}
      verify={request.isRight}
      onWrong={request.onWrong}
      onAuthorized={() => {
        // An owner who gave their password did it themselves: the deed names them.
        if (request.asksFor === 'pin') {
          void recordPinOverride(request.action, { ...ofScreen, ...request.context }).catch(() => undefined);
        }
        close(true);
      }}
      onCancel={() => close(false)}
    />
  ) : null;
  return { requireOwnerPin, approveVoid, pinPromptElement };
}
