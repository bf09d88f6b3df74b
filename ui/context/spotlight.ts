import { type ComponentType, createContext } from 'react';
import type { ShownLayer } from './guidedTargets';

export interface SpotlightProps {
  /** The card over the page that it is drawn on; absent: the page. */
  layer?: ShownLayer;
}

/** Drawn last on the page and on each card over it while a walkthrough runs; it alone knows which of them is on top. */
export const SpotlightContext = createContext<ComponentType<SpotlightProps> | null>(null);
