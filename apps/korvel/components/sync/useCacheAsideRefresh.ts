import { useEffect, useEffectEvent } from 'react';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';

/** Calls back on every change of one of the domains while the screen is shown. */
export function useCacheAsideRefresh(domains: readonly string[], onChange: () => void): void {
  const changed = useEffectEvent(onChange);
  const names = domains.join('|');

  useEffect(() => {
    const followed = names === '' ? [] : names.split('|');
    return cacheAsideService.subscribe(followed, () => changed());
  }, [names]);
}
