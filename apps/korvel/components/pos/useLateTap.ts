import { useEffect, useState } from 'react';

/** Longer than it takes to tap twice, shorter than it takes to read. */
const LATE_TAP_MS = 450;

/**
 * Whether a second tap on what opened this may still come. Its button lies where that one was: without the wait, a sale is completed
 * or its change put away by people who tap twice on everything.
 */
export function useLateTap(isUnderThumb: boolean): boolean {
  const [mayCome, setMayCome] = useState(isUnderThumb);
  useEffect(() => {
    const timer = setTimeout(() => setMayCome(false), LATE_TAP_MS);
    return () => clearTimeout(timer);
  }, []);
  return mayCome;
}
