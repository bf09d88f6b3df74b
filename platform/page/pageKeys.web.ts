import { useEffect, useEffectEvent } from 'react';
import { isPageCovered } from '@/platform/web/stepHistory';

let wasKeyPressed = false;

/** While the page is shown and nothing lies over it. */
export function usePageKey(key: string, onPress: () => void): void {
  const press = useEffectEvent(onPress);
  useEffect(() => {
    function hear(event: KeyboardEvent) {
      const { ctrlKey, altKey, metaKey, shiftKey, repeat } = event;
      if (event.key !== key || ctrlKey || altKey || metaKey || shiftKey) return;
      event.preventDefault();
      wasKeyPressed = true;
      if (!repeat && !isPageCovered()) press();
    }
    // The key is heard on its way down: a field keeps its keys to itself, and at a counter the search has the
    // focus.
    window.addEventListener('keydown', hear, true);
    return () => window.removeEventListener('keydown', hear, true);
  }, [key]);
}

/** A device with a mouse has a keyboard, too, as a rule. */
export const hasKeyboard = (): boolean => wasKeyPressed || window.matchMedia('(any-pointer: fine)').matches;
