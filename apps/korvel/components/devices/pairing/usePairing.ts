import { useEffect, useEffectEvent, useState } from 'react';
import type { PairingStatus, SourceState } from '@/apps/korvel/services/pairing/pairing';
import { useAction } from '@/ui/useAction';

/** A code that the owner shows, and how the owner's device asks about it. */
export interface ShownCode {
  qrValue: string;
  expiresAt: string;
  follow: () => Promise<SourceState>;
  approve: () => Promise<SourceState>;
  reject: () => Promise<SourceState>;
}

const ASKED_EVERY_MS = 1500;
const isOpen = (status: PairingStatus) => ['pending', 'scanned', 'approved'].includes(status);

/** Follows one code from its making, or from when it is looked at again, until a device works by it or it is of no use. */
export function usePairing(otherwise: Record<'create' | 'follow' | 'decide', string>, before?: ShownCode) {
  const [code, setCode] = useState(before);
  const [state, setState] = useState<SourceState>({ status: 'pending' });
  const [error, setError] = useState('');
  const [now, setNow] = useState(Date.now);
  const { action, act } = useAction<'create' | 'approve' | 'reject'>();
  const isFollowed = code !== undefined && isOpen(state.status);

  const tell = (failure: unknown, instead: string) =>
    setError((failure instanceof Error && failure.message) || instead);

  const follow = useEffectEvent(async (isCurrent: () => boolean) => {
    try {
      const next = await code?.follow();
      if (!next || !isCurrent()) return;
      setState(next);
      setError('');
    } catch (failure) {
      if (isCurrent()) tell(failure, otherwise.follow);
    }
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another code is followed anew
  useEffect(() => {
    if (!isFollowed) return undefined;
    let isCurrent = true;
    let next: ReturnType<typeof setTimeout>;
    const ask = async () => {
      await follow(() => isCurrent);
      if (isCurrent) next = setTimeout(ask, ASKED_EVERY_MS);
    };
    void ask();
    const clock = setInterval(() => setNow(Date.now()), 1000);
    return () => {
      isCurrent = false;
      clearTimeout(next);
      clearInterval(clock);
    };
  }, [isFollowed, code]);

  return {
    code,
    ...state,
    error,
    now,
    isBusy: action !== null,
    create: (make: () => Promise<ShownCode>) =>
      act('create', async () => {
        setError('');
        try {
          setCode(await make());
          setState({ status: 'pending' });
          setNow(Date.now());
        } catch (failure) {
          tell(failure, otherwise.create);
        }
      }),
    decide: (decision: 'approve' | 'reject') =>
      act(decision, async () => {
        setError('');
        try {
          if (code) setState({ ...state, ...(await code[decision]()) });
        } catch (failure) {
          tell(failure, otherwise.decide);
        }
      }),
    leave() {
      setCode(undefined);
      setError('');
    },
  };
}
