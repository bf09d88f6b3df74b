/*
 * Listens on the document while there is a watcher, in the capture phase, and so ahead of the
 * handlers on the elements below. Events in the lit control or the one beside it pass; others are
 * cancelled. While lit gives null, everything passes.
 */
import { useEffect, useEffectEvent } from 'react';
import type { PressWatchProps } from './PressWatch.types';

const pressKeys = /^(Enter| |F\d+)$/;

const holds = (holder: unknown, target: EventTarget | null) =>
  holder instanceof Element && target instanceof Node && holder.contains(target);

/** Hears which control is used, and keeps all others from hearing of a click or a key. */
export function PressWatch({ watcher, children }: PressWatchProps) {
  const hear = useEffectEvent((event: Event) => {
    const lit = watcher?.lit();
    if (!lit) return;
    if (holds(lit, event.target)) {
      // The delay lets the click's own handlers run first. Enter on a button also makes a click,
      // so keys aren't reported themselves.
      if (event.type === 'click') setTimeout(() => watcher?.onUse(), 0);
    } else if (!holds(watcher?.beside(), event.target)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  });
  const isOn = watcher !== null;
  useEffect(() => {
    if (!isOn) return;
    const onClick = (event: Event) => hear(event);
    const onKey = (event: KeyboardEvent) => {
      // In an input, a space is typed text.
      if (pressKeys.test(event.key) && !(event.target instanceof HTMLInputElement && event.key === ' ')) {
        hear(event);
      }
    };
    document.addEventListener('click', onClick, true);
    document.addEventListener('keydown', onKey, true);
    return () => {
      document.removeEventListener('click', onClick, true);
      document.removeEventListener('keydown', onKey, true);
    };
  }, [isOn]);
  return children;
}
