interface Placed {
  parentElement?: Placed | null;
  scrollTop?: number;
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
  scroller?.scrollTo?.({ y: Math.max(0, (scroller.scrollTop ?? 0) + own.top - middle), animated: true });
}
