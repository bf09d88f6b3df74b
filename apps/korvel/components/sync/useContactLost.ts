import { useEffect, useState, useSyncExternalStore } from 'react';
import { branchContact } from '@/apps/korvel/services/cloud/branchContact';

const PATIENCE_MS = 5000;

/**
 * Answers since when nothing is heard of the branch's other devices. Nobody is told of what mends itself
 * within seconds.
 */
export function useContactLost(): string | undefined {
  const since = useSyncExternalStore(
    branchContact.subscribe,
    branchContact.lostSince,
    branchContact.lostSince,
  );
  const [told, setTold] = useState<string>();
  useEffect(() => {
    const wait = since ? Date.parse(since) + PATIENCE_MS - Date.now() : 0;
    const timer = setTimeout(() => setTold(since), Math.max(0, wait));
    return () => clearTimeout(timer);
  }, [since]);
  return since && told === since ? since : undefined;
}
