import { useEffect, useEffectEvent, useRef } from 'react';
import type { FoundRecords } from './useRecordPages';
import type { Selection } from './useSelection';

const NONE: Selection['ids'] = new Set();

/** Reads the ticked records. Ticks are kept over searches: what was ticked in an earlier one is read as that found it. */
export function useTicked<R extends { id: string }>(found: FoundRecords<R>, ticked: Selection['ids'] = NONE) {
  const all = found.all ?? (async () => found.value ?? []);
  const searches = useRef(new Map<string | undefined, typeof all>());
  const noteSearch = useEffectEvent((ids: Selection['ids']) => {
    if (ids.size) searches.current.set(found.question, all);
    else searches.current.clear();
  });
  useEffect(() => noteSearch(ticked), [ticked]);

  return async (): Promise<R[]> => {
    const records = new Map<string, R>();
    // The last search may find all that an earlier one did.
    for (const read of [all, ...searches.current.values()]) {
      if (records.size === ticked.size) break;
      for (const record of await read()) if (ticked.has(record.id)) records.set(record.id, record);
    }
    return [...records.values()];
  };
}
