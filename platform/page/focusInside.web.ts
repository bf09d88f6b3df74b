import type { View } from 'react-native';

const takesFocus = 'button, a[href], input, textarea, select, [tabindex="0"]';

/** Leads the keyboard, and a screen reader with it, to the control; the element with the id of the hint is read after its name. */
export function focusInside(view: View, hintId: string): void {
  const holder = view as unknown as HTMLElement;
  if (holder.contains(document.activeElement)) return;
  const controls = holder.matches(takesFocus)
    ? [holder]
    : [...holder.querySelectorAll<HTMLElement>(takesFocus)];
  // Of several, none is the one to press.
  const control = controls.length === 1 ? controls[0] : holder;
  if (!control) return;
  if (control === holder && !holder.matches(takesFocus)) {
    holder.tabIndex = -1;
    holder.style.outline = 'none';
  }
  control.setAttribute('aria-describedby', hintId);
  control.focus({ preventScroll: true });
}
