import { useState } from 'react';

export interface Selection {
  ids: ReadonlySet<string>;
  toggle: (id: string) => void;
  /** Selects these beside those that are selected already. */
  add: (ids: readonly string[]) => void;
  clear: () => void;
}

/** Which records somebody has ticked: kept over pages, searches and filters. */
export function useSelection(): Selection {
  const [ids, setIds] = useState<ReadonlySet<string>>(() => new Set());
  return {
    ids,
    toggle: (id) =>
      setIds((current) => {
        const next = new Set(current);
        if (!next.delete(id)) next.add(id);
        return next;
      }),
    add: (more) => setIds((current) => new Set([...current, ...more])),
    clear: () => setIds(new Set()),
  };
}
