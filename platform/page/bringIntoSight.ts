interface Placed {
  parentElement?: Placed | null;
  scrollTop?: number;
  scrollHeight?: number;
  scrollTo?(place: { y: number; animated: boolean }): void;
  getBoundingClientRect?(): { top: number; bottom: number; height: number };
}

/** Scrolls whatever the view lies in until all of it shows. */
export function bringIntoSight(view: object): void {
  const place = view as Placed;
  let scroller = place.parentElement;
  while (scroller && !scroller.scrollTo) scroller = scroller.parentElement;
  const own = place.getBoundingClientRect?.();
  const around = scroller?.getBoundingClientRect?.();
  if (!own || !around || (own.top >= around.top && own.bottom <= around.bottom)) return;
  const middle = around.top + (around.height - own.height) / 2;
  const wanted = (scroller?.scrollTop ?? 0) + own.top - middle;
  // An iPhone scrolls past the end of a page where it is told to, and stays there.
  const last = (scroller?.scrollHeight ?? Number.POSITIVE_INFINITY) - around.height;
  scroller?.scrollTo?.({ y: Math.max(0, Math.min(wanted, last)), animated: true });
}
