import { View } from 'react-native';
import type { FocusTrapProps } from './FocusTrap.types';

/** A phone's screen reader follows the layer on top by itself. */
export function FocusTrap({ active, onEscape: _, ...viewProps }: FocusTrapProps) {
  return <View {...viewProps} accessibilityViewIsModal={active} />;
}
