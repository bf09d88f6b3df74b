import { useEffect, useEffectEvent } from 'react';
import { addStep } from '@/platform/web/stepHistory';

export function useBackStep(isOpen: boolean, goBack: () => void): void {
  const back = useEffectEvent(goBack);
  useEffect(() => (isOpen ? addStep(() => back()) : undefined), [isOpen]);
}
