import { useEffect, useEffectEvent } from 'react';
import { BackHandler } from 'react-native';

/**
 * While something lies over the page, or the page has come to a later step, the device's own way back leads one step back
 * and doesn't leave the page.
 */
export function useBackStep(isOpen: boolean, goBack: () => void): void {
  const back = useEffectEvent(goBack);
  useEffect(() => {
    if (!isOpen) return;
    const listening = BackHandler.addEventListener('hardwareBackPress', () => {
      back();
      return true;
    });
    return () => listening.remove();
  }, [isOpen]);
}

/** Steps back from what lies over the page: a keyboard's Escape leaves it too. Covered: by another page. */
export const useLayerStep = (isOpen: boolean, goBack: () => void, isCovered = false): void =>
  useBackStep(isOpen && !isCovered, goBack);
