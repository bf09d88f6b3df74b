import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import type { Strip } from './SidewaysScroller';

interface ChoiceInSight {
  strip: RefObject<Strip | null>;
  /** Where a choice stands in the strip. */
  onPlace: (key: string, x: number) => void;
  /** Notes that the pressed choice is in sight already: nothing has to scroll. */
  onPress: (key: string) => void;
}

/**
 * Brings a choice in a `SidewaysScroller` into view when somebody is led to it. `before` stays free beside
 * it.
 */
export function useChoiceInSight(active: string, before: number): ChoiceInSight {
  const strip = useRef<Strip>(null);
  const places = useRef(new Map<string, number>());
  const inSight = useRef<string>(undefined);

  function show() {
    const x = places.current.get(active);
    if (x === undefined || inSight.current === active) return;
    strip.current?.scrollTo({ x: x - before, animated: inSight.current !== undefined });
    inSight.current = active;
  }
  const follow = useEffectEvent(show);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another choice is looked for
  useEffect(() => follow(), [active]);

  return {
    strip,
    onPlace(key, x) {
      places.current.set(key, x);
      show();
    },
    onPress(key) {
      inSight.current = key;
    },
  };
}
