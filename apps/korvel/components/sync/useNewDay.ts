import { useEffect, useEffectEvent } from 'react';
import { philippineBusinessDate } from '@/platform/businessDate';

const LOOKED_EVERY_MS = 60_000;

const listeners = new Set<() => void>();
let timer: ReturnType<typeof setInterval> | undefined;
let day = '';

function look() {
  const before = day;
  day = philippineBusinessDate();
  if (day !== before) for (const tell of [...listeners]) tell();
}

/** One look for all that a screen shows. A device that sleeps misses midnight itself. */
function subscribe(listener: () => void): () => void {
  if (listeners.size === 0) {
    day = philippineBusinessDate();
    timer = setInterval(look, LOOKED_EVERY_MS);
  }
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
    if (listeners.size === 0) clearInterval(timer);
  };
}

/** Calls back when another day has begun: what a screen shows of "today" is yesterday's then, and nobody has changed it. */
export function useNewDay(onNewDay: () => void): void {
  const tell = useEffectEvent(onNewDay);
  useEffect(() => subscribe(() => tell()), []);
}
