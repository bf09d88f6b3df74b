import { useState } from 'react';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { useAction } from '@/ui/useAction';

/** `useAction` of a page that says itself what went wrong, until the next thing is tried. */
export function useSaidAction<Name extends string>() {
  const [failure, setFailure] = useState('');
  const { action, act } = useAction<Name>((error) => setFailure(classifyUserFacingError(error).message));
  return {
    action,
    failure,
    act(name: Name, work: () => Promise<unknown>) {
      if (!action) setFailure('');
      return act(name, work);
    },
  };
}
