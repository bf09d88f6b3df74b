import { useSyncExternalStore } from 'react';
import { appState } from '@/platform/app/appState';
import { philippineBusinessDate } from '@/platform/values/businessDate';

const LOOKED_EVERY_MS = 60_000;

const listeners = new Set<() => void>();
let stop: () => void = () => undefined;

const look = () => {
  for (const tell of [...listeners]) tell();
};

/** One look for all that a screen shows. A device that sleeps misses midnight itself, and is looked at when it wakes. */
function subscribe(listener: () => void): () => void {
  if (listeners.size === 0) {
    const timer = setInterval(look, LOOKED_EVERY_MS);
    const stopHearing = appState.subscribe((phase) => phase === 'active' && look());
    stop = () => {
      clearInterval(timer);
      stopHearing();
    };
  }
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
    if (listeners.size === 0) stop();
  };
}

/** Today. What a screen says of it is drawn anew when another day has begun: nobody loads a till's page again. */
export const useBusinessDay = (): string => useSyncExternalStore(subscribe, () => philippineBusinessDate());
