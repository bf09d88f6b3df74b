import type { View } from 'react-native';

const takesFocus = 'button, a[href], input, textarea, select, [tabindex="0"]';

const isTypedInto = (element: Element | null) =>
  (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) && element.value !== '';

/**
 * Leads the keyboard, and a screen reader with it, to the control; the element with the id of the hint is read after its name.
 * Whoever types slowly may not have finished: the next letters still belong into their field, until Enter. Answers how to stop
 * waiting for it.
 */
export function focusInside(view: View, hintId: string): () => void {
  const lead = () => focusControl(view as unknown as HTMLElement, hintId);
  if (!isTypedInto(document.activeElement)) lead();
  const onKey = ({ key }: KeyboardEvent) => {
    // Or the same key would press what it leads to.
    if (key === 'Enter' && isTypedInto(document.activeElement)) setTimeout(lead, 0);
  };
  window.addEventListener('keydown', onKey, true);
  return () => window.removeEventListener('keydown', onKey, true);
}

function focusControl(holder: HTMLElement, hintId: string): void {
  if (holder.contains(document.activeElement)) return;
  const controls = holder.matches(takesFocus)
    ? [holder]
    : [...holder.querySelectorAll<HTMLElement>(takesFocus)];
  // With several controls inside, none is the one to press: the holder itself gets the focus.
  const control = controls.length === 1 ? controls[0] : holder;
  if (!control) return;
  if (control === holder && !holder.matches(takesFocus)) {
    holder.tabIndex = -1;
    holder.style.outline = 'none';
  }
  control.setAttribute('aria-describedby', hintId);
  control.focus({ preventScroll: true });
}
