/*
 * Centres an element if the visible viewport or a holder around it cuts it off, and otherwise
 * leaves the page still.
 */
import type { View } from 'react-native';

/** Scrolls whatever the view lies in until all of it shows. */
export function bringIntoSight(view: View): void {
  const element = view as unknown as HTMLElement;
  const own = element.getBoundingClientRect();
  const { height, width } = window.visualViewport ?? { height: window.innerHeight, width: window.innerWidth };
  let isInSight = own.top >= 0 && own.left >= 0 && own.bottom <= height && own.right <= width;
  for (let holder = element.parentElement; holder && isInSight; holder = holder.parentElement) {
    // Such a holder clips nothing, so its edges don't matter.
    if (getComputedStyle(holder).overflowY === 'visible') continue;
    const { top, bottom } = holder.getBoundingClientRect();
    // The pixel of slack keeps fractional edges from causing a scroll.
    isInSight = own.top >= top - 1 && own.bottom <= bottom + 1;
  }
  if (!isInSight) element.scrollIntoView({ block: 'center', inline: 'center' });
}
