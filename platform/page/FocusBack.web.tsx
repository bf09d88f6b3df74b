import { useEffect, useInsertionEffect, useLayoutEffect, useRef } from 'react';
import { hasKeyboard } from './pageKeys';

const focus = (element: Element | null) => {
  if (element instanceof HTMLElement) element.focus({ preventScroll: true });
};

/** The elements that have had the focus and still exist, the latest last. */
let places: Element[] = [];
/** The elements that have got the focus since, for each layer that is just going. */
const leaving = new Set<Element[]>();
window.addEventListener('focusin', ({ target }) => {
  places = places.filter((place) => place.isConnected && place !== target);
  if (!(target instanceof Element)) return;
  places.push(target);
  for (const given of leaving) given.push(target);
});

/**
 * Gives the focus to the latest place that can take it. The one that had it as a layer opened may be gone
 * with the layer before, or was switched off while it worked; to focus such a one does nothing.
 */
function goWhereItWas() {
  // A dialog that has opened since gives the focus a place of its own.
  const top = [...document.querySelectorAll('body > :not([inert]) [aria-modal=true]')].at(-1) ?? document;
  for (const place of places.toReversed()) {
    if (document.activeElement !== document.body) return;
    if (top.contains(place)) focus(place);
  }
}

export const keepsCoveredLayers: boolean = true;

/**
 * Stands in a layer whose field takes the focus as it opens: once the layer is gone, the keyboard goes on where it was.
 * The layer itself looks too late for where that is, and holds the keyboard for as long as it fades away: whatever has opened
 * since would not hear the first keys.
 */
export function FocusBack({ isOpen, isCovered }: { isOpen: boolean; isCovered: boolean }) {
  const mark = useRef<HTMLSpanElement>(null);
  const since = useRef<Element>(null);
  /** Where the layer will give the focus back to. */
  const before = useRef<Element>(null);
  const given = useRef<Element[]>([]);

  // Before any field of the next layer has the focus.
  useInsertionEffect(() => {
    if (!isOpen) mark.current?.closest('body > div')?.setAttribute('inert', '');
  }, [isOpen]);

  // Neither seen nor heard while another page is open, and as it was after that.
  useLayoutEffect(() => {
    const layer = mark.current?.closest<HTMLElement>('body > div');
    if (!layer || !isCovered) return undefined;
    layer.setAttribute('inert', '');
    layer.style.visibility = 'hidden';
    return () => {
      layer.removeAttribute('inert');
      layer.style.visibility = '';
    };
  }, [isCovered]);

  useInsertionEffect(
    () => () => {
      since.current = document.activeElement;
      leaving.add(given.current);
      if (hasKeyboard()) setTimeout(goWhereItWas, 0);
    },
    [],
  );

  // The layer has just given the focus back, whoever has it by now: also a field that came in the moment in which the layer went.
  useEffect(() => {
    before.current = document.activeElement;
    return () => {
      leaving.delete(given.current);
      const hadNone = since.current === document.body;
      focus(hadNone ? (given.current.find((place) => place !== before.current) ?? null) : since.current);
    };
  }, []);
  return <span ref={mark} hidden />;
}
