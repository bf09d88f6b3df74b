import { useEffect, useEffectEvent, useRef } from 'react';
import { setStepTaker } from '@/platform/web/stepHistory';

interface Entry {
  /** The router's name for the page; all steps of a page have the same. */
  id?: string;
  backStep?: number;
}

const entry = (): Entry => (window.history.state as Entry | null) ?? {};

/** Every later step is an entry of its own in the browser's history. */
export function useBackSteps(step: number, onStep: (step: number) => void): () => Promise<void> {
  const entered = useRef(1);
  const page = useRef<string>(undefined);
  const arrive = useRef<(() => void) | null>(null);

  const follow = useEffectEvent((): boolean => {
    const { id, backStep = 1 } = entry();
    if (page.current === undefined || id !== page.current) return false;
    entered.current = backStep;
    const hasArrived = arrive.current;
    arrive.current = null;
    if (hasArrived) hasArrived();
    else if (backStep !== step) onStep(backStep);
    return true;
  });
  useEffect(() => setStepTaker(() => follow()), []);

  const goBackTo = (earlier: number) =>
    new Promise<void>((resolve) => {
      arrive.current = resolve;
      window.history.go(earlier - entered.current);
      entered.current = earlier;
    });
  const keepUp = useEffectEvent(() => {
    if (step < entered.current) void goBackTo(step);
    while (entered.current < step) {
      page.current ??= entry().id;
      entered.current += 1;
      window.history.pushState({ ...entry(), backStep: entered.current }, '');
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the history follows the steps
  useEffect(() => keepUp(), [step]);

  return async () => {
    if (entered.current > 1) await goBackTo(1);
  };
}
