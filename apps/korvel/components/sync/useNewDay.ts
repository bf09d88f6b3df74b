import { useEffect, useEffectEvent } from 'react';
import { philippineBusinessDate } from '@/platform/businessDate';

const LOOKED_EVERY_MS = 60_000;

/** Calls back when another day has begun: what a screen shows of "today" is yesterday's then, and nobody has changed it. */
export function useNewDay(onNewDay: () => void): void {
  const tell = useEffectEvent(onNewDay);
  useEffect(() => {
    let day = philippineBusinessDate();
    // A device that sleeps misses midnight itself.
    const timer = setInterval(() => {
      const before = day;
      day = philippineBusinessDate();
      if (day !== before) tell();
    }, LOOKED_EVERY_MS);
    return () => clearInterval(timer);
  }, []);
}
