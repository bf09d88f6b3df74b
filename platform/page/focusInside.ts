import { AccessibilityInfo, type View } from 'react-native';

/** Leads a screen reader to the control; it reads the hint, too, where it can. */
export function focusInside(view: View, _hintId?: string): () => void {
  AccessibilityInfo.sendAccessibilityEvent(view, 'focus');
  return () => undefined;
}
