import { useNavigationContainerRef } from 'expo-router';
import { useEffect } from 'react';
import { runAfterInteractions } from '@/platform/app/background';

/** Nobody leaves a page without one of them. */
const FIRST_TOUCHES = ['pointerdown', 'keydown'];

/**
 * Back to a page that was opened by its address finds it as it was left. The router notes that page before it is drawn, and
 * would draw another one in its place. With each change it notes the page anew: so it is told of one before anybody leaves,
 * and not while a slow phone still gets the first screen ready.
 * For the innermost stack, since the page of one that has yet to come would be lost.
 */
export function useFirstPage(): void {
  const navigation = useNavigationContainerRef();
  useEffect(() => {
    const touched = new AbortController();
    const tell = () => {
      stop();
      const state = navigation.getRootState();
      if (state) navigation.resetRoot({ ...state });
    };
    const cancel = runAfterInteractions(tell);
    const stop = () => {
      touched.abort();
      cancel();
    };
    for (const type of FIRST_TOUCHES) {
      window.addEventListener(type, tell, { capture: true, signal: touched.signal });
    }
    return stop;
  }, [navigation]);
}
