import type { RefObject } from 'react';
import type { View } from 'react-native';

/** A control that can be used now. */
export interface ShownTarget {
  id: string;
  /** The card over the page that it lies on. */
  layer: object | undefined;
  isDone?: boolean;
  view: RefObject<View | null>;
}

export interface ShownTargets {
  targets: readonly ShownTarget[];
  /** Cards over the page, the topmost last. */
  layers: readonly object[];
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

  addLayer(layer: object): () => void {
    change({ layers: [...now.layers, layer] });
    return () => change({ layers: now.layers.filter((other) => other !== layer) });
  },

  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
};

/** What lies under a card can't be used. */
export const findTarget = ({ targets, layers }: ShownTargets, id: string): ShownTarget | undefined =>
  targets.findLast((target) => target.id === id && target.layer === layers.at(-1));
