import { useRef, useState } from 'react';

/**
 * Runs whatever must not happen twice: one action at a time, and which one it is. Two quick presses both come
 * before a button is drawn as busy, so its look alone holds nobody back. Without `onFailure`, an action fails
 * for whoever called it.
 */
export function useAction<Name extends string>(onFailure?: (error: unknown) => unknown) {
  const [action, setAction] = useState<Name | null>(null);
  const isActing = useRef(false);

  async function act(name: Name, work: () => Promise<unknown>): Promise<void> {
    if (isActing.current) return;
    isActing.current = true;
    setAction(name);
    const acting = onFailure ? work().catch(onFailure) : work();
    await acting.finally(() => {
      isActing.current = false;
      setAction(null);
    });
  }

  return { action, act };
}
