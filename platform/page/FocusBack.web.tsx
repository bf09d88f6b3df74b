import { useInsertionEffect } from 'react';
import { hasKeyboard } from './pageKeys';

/**
 * In a layer whose field takes the focus as it opens: once the layer is gone, the keyboard goes on where it was.
 * The layer itself looks too late for where that is.
 */
export function FocusBack(): null {
  // Before any field of the layer has the focus.
  useInsertionEffect(() => {
    const before = document.activeElement;
    return () => {
      if (!hasKeyboard() || !(before instanceof HTMLElement)) return;
      setTimeout(() => {
        if (document.activeElement === document.body) before.focus({ preventScroll: true });
      }, 0);
    };
  }, []);
  return null;
}
