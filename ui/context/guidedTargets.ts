import type { RefObject } from 'react';
import type { View } from 'react-native';

/** A control that can be used now. */
export interface ShownTarget {
  id: string;
  isDone?: boolean;
  view: RefObject<View | null>;
}

/** A card over the page. */
export type ShownLayer = RefObject<View | null>;

export interface ShownTargets {
  targets: readonly ShownTarget[];
  /** Cards over the page, the topmost last. */
  layers: readonly ShownLayer[];
}

let now: ShownTargets = { targets: [], layers: [] };
const listeners = new Set<() => void>();

function change(next: Partial<ShownTargets>) {
  now = { ...now, ...next };
  for (const listener of listeners) listener();
}

/** What a running walkthrough can point at. Nothing registers while none runs. */
export const guidedTargets = {
  now: () => now,

  add(target: ShownTarget): () => void {
    change({ targets: [...now.targets, target] });
    return () => change({ targets: now.targets.filter((other) => other !== target) });
  },

  addLayer(layer: ShownLayer): () => void {
    change({ layers: [...now.layers, layer] });
    return () => change({ layers: now.layers.filter((other) => other !== layer) });
  },

  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
};

/** An element of the page, or of the phone's screen: both answer this question. */
interface Holder {
  contains?(other: unknown): boolean;
}

/** Finds what can be used now: nothing that lies under a card. */
export function findTarget({ targets, layers }: ShownTargets, id: string): ShownTarget | undefined {
  const top = layers.at(-1);
  return targets.findLast(({ id: ownId, view }) => {
    if (ownId !== id || !view.current) return false;
    return !top || (top.current as Holder | null)?.contains?.(view.current) === true;
  });
}
