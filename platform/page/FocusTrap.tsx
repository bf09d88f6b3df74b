import { View } from 'react-native';
import { useLayerStep } from './backSteps';
import type { FocusTrapProps } from './FocusTrap.types';

/** A phone's screen reader follows the layer on top by itself; the system's back action leaves it. */
export function FocusTrap({ active, onEscape, ...viewProps }: FocusTrapProps) {
  useLayerStep(active, onEscape);
  return <View {...viewProps} accessibilityViewIsModal={active} />;
}
