/*
 * Runs the new device's half of a pairing for the screens, which supply the service calls and the
 * fallback texts. One effect registers the code, and a second asks for the status as long as the
 * state is open and no claim is running. A claim goes through `claim`, which ends the asking for
 * good when it succeeds.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { TargetState } from '@/apps/korvel/services/pairing/pairing';
import { useAction } from '@/ui/useAction';

export interface Target {
  /** Tells the cloud that this device opened the code. */
  register: () => Promise<TargetState>;
  status: () => Promise<TargetState>;
  texts: Record<'register' | 'status' | 'claim', string>;
}

const ASKED_EVERY_MS = 1500;
/**
 * 'approved' is still open: if a claim fails, the asking resumes and can learn that the state has
 * changed.
 */
const isWaiting = (status?: string) => status === 'pending' || status === 'scanned' || status === 'approved';

/** The new device's side: it registers, and asks until the owner has decided. */
export function useTarget(token: string, { register, status, texts }: Target) {
  const [state, setState] = useState<TargetState>();
  const [error, setError] = useState('');
  const [attempt, setAttempt] = useState(0);
  const [isDone, setDone] = useState(false);
  const { action, act } = useAction<'claim'>();
  const isFollowed = !isDone && action === null && isWaiting(state?.status);
  const tell = (failure: unknown, instead: string) =>
    setError((failure instanceof Error && failure.message) || instead);

  // Reads the callbacks of the latest render, so they needn't be stable. An answer that arrives
  // after its effect was cleaned up is dropped.
  const ask = useEffectEvent(async (isCurrent: () => boolean, isFirst: boolean) => {
    try {
      const next = await (isFirst ? register() : status());
      if (!isCurrent()) return;
      setState(next);
      // The error of a claim stays until it is tried again.
      if (next.status !== 'approved') setError('');
    } catch (failure) {
      if (isCurrent()) tell(failure, isFirst ? texts.register : texts.status);
    }
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another code, or another attempt, registers anew
  useEffect(() => {
    let isCurrent = true;
    void ask(() => isCurrent, true);
    return () => {
      isCurrent = false;
    };
  }, [token, attempt]);

  useEffect(() => {
    if (!isFollowed) return undefined;
    let isCurrent = true;
    let next: ReturnType<typeof setTimeout>;
    // The next wait starts only after the answer, so slow requests don't pile up.
    const again = async () => {
      await ask(() => isCurrent, false);
      if (isCurrent) next = setTimeout(again, ASKED_EVERY_MS);
    };
    next = setTimeout(again, ASKED_EVERY_MS);
    return () => {
      isCurrent = false;
      clearTimeout(next);
    };
  }, [isFollowed]);

  return {
    state,
    error,
    isDone,
    isBusy: action !== null,
    clearError: () => setError(''),
    tryAgain() {
      setError('');
      setState(undefined);
      setAttempt((count) => count + 1);
    },
    claim: (work: () => Promise<unknown>) =>
      act('claim', async () => {
        setError('');
        try {
          await work();
          setDone(true);
        } catch (failure) {
          // Caught here, so isDone stays false and the claim can be repeated.
          tell(failure, texts.claim);
        }
      }),
  };
}
