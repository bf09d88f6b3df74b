import type { View } from 'react-native';

const takesFocus = 'button, a[href], input, textarea, select, [tabindex="0"]';

/** Leads the keyboard, and a screen reader with it, to the control; the element with the id of the hint is read after its name. */
export function focusInside(view: View, hintId: string): void {
  const holder = view as unknown as HTMLElement;
  const control = holder.matches(takesFocus) ? holder : holder.querySelector<HTMLElement>(takesFocus);
  if (!control || holder.contains(document.activeElement)) return;
  control.setAttribute('aria-describedby', hintId);
  control.focus({ preventScroll: true });
}
