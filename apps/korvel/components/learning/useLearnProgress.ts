/*
 * Mirrors the stored progress in React state, so components render again when it changes.
 */
import { useEffect, useState } from 'react';
import {
  getLearnProgressSnapshot,
  hydrateLearnProgress,
  subscribeLearnProgress,
} from '@/apps/korvel/services/learning/learnProgress';

/** The tutorials that were finished on this device. */
export function useLearnProgress(): ReadonlySet<string> {
  const [completed, setCompleted] = useState<ReadonlySet<string>>(getLearnProgressSnapshot);
  useEffect(() => {
    // Subscribes before loading, so that a change announced by the load is not missed.
    const stop = subscribeLearnProgress(setCompleted);
    void hydrateLearnProgress();
    return stop;
  }, []);
  return completed;
}
