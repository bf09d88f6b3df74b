import { useEffect, useRef, useState } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import {
  askOwnerWith,
  OWNERS_DEEDS,
  type OwnersDeed,
} from '@/apps/korvel/services/session/rights/ownersDeeds';
import { recordPinOverride } from '@/apps/korvel/services/settings/ownerPinPolicy';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { OwnerPinPrompt } from './OwnerPinPrompt';

interface Question {
  deed: OwnersDeed;
  answer: (answer: 'allowed' | 'declined') => void;
}

/** The PIN that leads back from Cashier View counts: staff may have turned to another branch since. */
const place = () => cashierViewModeService.getStateSync().enteredIn;

/** Asks for the Owner PIN where counter staff are about to do what is left to the owner. Mounted once, inside the providers. */
export function OwnersDeedHost() {
  const say = useVisibleText();
  const session = useVerifiedKorvelSession();
  const [question, setQuestion] = useState<Question>();
  const open = useRef<Question>(undefined);

  useEffect(
    () =>
      askOwnerWith(async (deed) => {
        if (!(await hasVoidPin(place()))) return 'no_pin';
        return new Promise((answer) => {
          // Whatever asked before must not wait for ever.
          open.current?.answer('declined');
          open.current = { deed, answer };
          setQuestion(open.current);
        });
      }),
    [],
  );

  function close(answer: 'allowed' | 'declined') {
    open.current?.answer(answer);
    open.current = undefined;
    setQuestion(undefined);
  }

  if (!question) return null;
  const { deed } = question;
  return (
    <OwnerPinPrompt
      title="Owner Authorization"
      text={say('Enter the Owner PIN to authorize: {action}.').replace('{action}', say(OWNERS_DEEDS[deed]))}
      verify={async (pin) => (await verifyVoidPin(pin, place())).authorized}
      onAuthorized={() => {
        const { businessId, branchId, userId: id, email, firstName: name } = session ?? {};
        void recordPinOverride(deed, { businessId, branchId, actor: { id, email, name } }).catch(
          () => undefined,
        );
        close('allowed');
      }}
      onCancel={() => close('declined')}
    />
  );
}
