import { useEffect, useEffectEvent } from 'react';
import { BackHandler, View } from 'react-native';
import type { FocusTrapProps } from './FocusTrap.types';

/** A phone's screen reader follows the layer on top by itself; the system's back action leaves it. */
export function FocusTrap({ active, onEscape, ...viewProps }: FocusTrapProps) {
  const leave = useEffectEvent(onEscape);
  useEffect(() => {
    if (!active) return;
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      leave();
      return true;
    });
    return () => subscription.remove();
  }, [active]);
  return <View {...viewProps} accessibilityViewIsModal={active} />;
}
