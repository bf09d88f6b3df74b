import type { View } from 'react-native';

/** Scrolls whatever the view lies in until all of it shows. */
export function bringIntoSight(view: View): void {
  const element = view as unknown as HTMLElement;
  const { top, bottom, left, right } = element.getBoundingClientRect();
  const { height, width } = window.visualViewport ?? { height: window.innerHeight, width: window.innerWidth };
  if (top >= 0 && left >= 0 && bottom <= height && right <= width) return;
  element.scrollIntoView({ block: 'center', inline: 'center' });
}
