import { useEffect, useInsertionEffect, useRef } from 'react';
import { hasKeyboard } from './pageKeys';

const focus = (element: Element | null) => {
  if (element instanceof HTMLElement) element.focus({ preventScroll: true });
};

/**
 * In a layer whose field takes the focus as it opens: once the layer is gone, the keyboard goes on where it was.
 * The layer itself looks too late for where that is, and holds the keyboard for as long as it fades away: whatever has opened
 * since would not hear the first keys.
 */
export function FocusBack({ isOpen }: { isOpen: boolean }) {
  const mark = useRef<HTMLSpanElement>(null);
  const since = useRef<Element>(null);

  // Before any field of the next layer has the focus.
  useInsertionEffect(() => {
    if (!isOpen) mark.current?.closest('body > div')?.setAttribute('inert', '');
  }, [isOpen]);

  // Before any field of the layer has the focus.
  useInsertionEffect(() => {
    const before = document.activeElement;
    return () => {
      since.current = document.activeElement;
      if (!hasKeyboard()) return;
      setTimeout(() => {
        if (document.activeElement === document.body) focus(before);
      }, 0);
    };
  }, []);

  // The layer has just given the focus back, whoever has it by now.
  useEffect(
    () => () => {
      if (since.current !== document.body) focus(since.current);
    },
    [],
  );
  return <span ref={mark} hidden />;
}
