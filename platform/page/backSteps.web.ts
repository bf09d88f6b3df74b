import { useEffectEvent, useLayoutEffect } from 'react';
import { addStep } from '@/platform/web/stepHistory';

// The step is there from the moment in which it is seen: otherwise whatever lies below would hear the key.
function useStep(isOpen: boolean, goBack: () => void, isLayer: boolean, isCovered = false): void {
  const back = useEffectEvent(goBack);
  const covered = useEffectEvent(() => isCovered);
  useLayoutEffect(
    () =>
      isOpen
        ? addStep(
            () => back(),
            isLayer,
            () => covered(),
          )
        : undefined,
    [isOpen, isLayer],
  );
}

export const useBackStep = (isOpen: boolean, goBack: () => void): void => useStep(isOpen, goBack, false);

export const useLayerStep = (isOpen: boolean, goBack: () => void, isCovered = false): void =>
  useStep(isOpen, goBack, true, isCovered);
