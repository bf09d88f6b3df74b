import { useEffect, useState } from 'react';

const MINUTE_MS = 60_000;

/** The time, anew with each minute of the clock: for what says how long somebody waits. */
export function useMinute(): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setTimeout(() => setNow(Date.now()), MINUTE_MS - (Date.now() % MINUTE_MS) + 50);
    return () => clearTimeout(timer);
  });
  return now;
}
