import { useEffect, useEffectEvent, useRef } from 'react';

/** Every later step is an entry of its own in the browser's history; the router takes it for the same page. */
export function useBackSteps(step: number, onStep: (step: number) => void): () => Promise<void> {
  const entered = useRef(1);
  const goesByItself = useRef(false);

  const follow = useEffectEvent((event: PopStateEvent) => {
    if (goesByItself.current) {
      goesByItself.current = false;
      return;
    }
    // The router writes over the entries that it comes back to, so only one further on still tells its step.
    const told = (event.state as { backStep?: number } | null)?.backStep ?? 0;
    const reached = told > entered.current ? told : Math.max(1, entered.current - 1);
    entered.current = reached;
    if (reached !== step) onStep(reached);
  });
  useEffect(() => {
    const listener = (event: PopStateEvent) => follow(event);
    window.addEventListener('popstate', listener);
    return () => window.removeEventListener('popstate', listener);
  }, []);

  function goBackTo(earlier: number) {
    goesByItself.current = true;
    window.history.go(earlier - entered.current);
    entered.current = earlier;
  }
  const keepUp = useEffectEvent(() => {
    if (step < entered.current) goBackTo(step);
    while (entered.current < step) {
      entered.current += 1;
      window.history.pushState({ ...window.history.state, backStep: entered.current }, '');
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the history follows the steps
  useEffect(() => keepUp(), [step]);

  return async () => {
    if (entered.current <= 1) return;
    const arrived = new Promise((resolve) => window.addEventListener('popstate', resolve, { once: true }));
    goBackTo(1);
    await arrived;
  };
}
