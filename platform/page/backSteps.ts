import { useEffect, useEffectEvent } from 'react';
import { BackHandler } from 'react-native';

/**
 * Lets the device's own way back lead through the steps of one page before it leaves the page. Await the result
 * before opening another page from a later step.
 */
export function useBackSteps(step: number, onStep: (step: number) => void): () => Promise<void> {
  const goBack = useEffectEvent(() => onStep(step - 1));
  const isFirst = step <= 1;
  useEffect(() => {
    if (isFirst) return;
    const listening = BackHandler.addEventListener('hardwareBackPress', () => {
      goBack();
      return true;
    });
    return () => listening.remove();
  }, [isFirst]);
  return async () => undefined;
}
