import { useState } from 'react';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { useAction } from '@/ui/useAction';

/** Sends a form once, and says why it was refused. */
export function useCloudForm() {
  const [refusal, setRefusal] = useState<string | null>(null);
  const { action, act } = useAction<'send'>((error) => setRefusal(classifyUserFacingError(error).message));
  const send = (work: () => Promise<unknown>) => {
    setRefusal(null);
    void act('send', work);
  };
  return { refusal, isSending: action !== null, send };
}
