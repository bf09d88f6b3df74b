/*
 * Holds Tab within a view while it is active. Activation remembers the focused element, moves to
 * the first visible stop and starts listening; deactivation or unmounting stops that and returns
 * the focus. Escape goes through useLayerStep instead of the listener here.
 */
import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import { useLayerStep } from './backSteps';
import type { FocusTrapProps } from './FocusTrap.types';

const focusable = 'a[href], button, input, select, textarea, [tabindex]:not([tabindex="-1"])';

/** Keeps the keyboard inside while active, and gives the focus back to where it came from. */
export function FocusTrap({ active, onEscape, ...viewProps }: FocusTrapProps) {
  const layer = useRef<View>(null);
  useLayerStep(active, onEscape);

  useEffect(() => {
    const element = layer.current as unknown as HTMLElement | null;
    if (!active || !element) return;
    const before = document.activeElement;
    // Collected anew for each Tab, since the children may change meanwhile. Elements without a
    // box, such as those under display: none, are left out.
    const stops = () =>
      [...element.querySelectorAll<HTMLElement>(focusable)].filter(
        (stop) => stop.getClientRects().length > 0,
      );

    function onKeyDown(event: KeyboardEvent) {
      if (event.key !== 'Tab') return;
      const focused = document.activeElement;
      const inside = element?.contains(focused);
      // A dialog above has the keyboard to itself.
      if (!inside && focused !== document.body) return;
      const [first] = stops();
      const last = stops().at(-1);
      // With stops A, B and C, Tab on C leads to A and Shift+Tab on A to C; from B the browser
      // moves on by itself.
      const leaves = event.shiftKey ? first : last;
      if (inside && focused !== leaves) return;
      event.preventDefault();
      (event.shiftKey ? last : first)?.focus();
    }

    stops()[0]?.focus({ preventScroll: true });
    document.addEventListener('keydown', onKeyDown, true);
    return () => {
      document.removeEventListener('keydown', onKeyDown, true);
      if (before instanceof HTMLElement && before.isConnected) before.focus({ preventScroll: true });
    };
  }, [active]);

  return <View ref={layer} {...viewProps} aria-modal={active || undefined} />;
}
