import { useSyncExternalStore } from 'react';
import { AccessibilityInfo } from 'react-native';

let isReduced = false;
const listeners = new Set<() => void>();

function take(reduced: boolean) {
  isReduced = reduced;
  for (const tell of listeners) tell();
}

AccessibilityInfo.isReduceMotionEnabled().then(take, () => undefined);
AccessibilityInfo.addEventListener('reduceMotionChanged', take);

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export const isMotionReduced = (): boolean => isReduced;

/** Whether the person has asked their device for less motion, which makes some people sick. */
export const useReducedMotion = (): boolean =>
  useSyncExternalStore(subscribe, isMotionReduced, isMotionReduced);
