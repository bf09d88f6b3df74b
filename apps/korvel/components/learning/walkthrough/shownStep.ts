import { createContext, type RefObject } from 'react';
import type { View } from 'react-native';

export interface ShownStep {
  /** `lost`: its control is nowhere, and nothing is dark, so that people can look for it. */
  state: 'lit' | 'waiting' | 'lost';
  control: 'tile' | 'menu' | 'control';
  /** The page that somebody goes to by the menu. */
  leadsTo?: string;
  /** The page itself is what there is to see. */
  showsPage?: true;
  /** There is nothing to press but the card's own button. */
  isToRead?: true;
  target: string;
  title: string;
  text: string;
  todo?: string;
  /** The number of the step, from 1. */
  at: number;
  of: number;
  onUse: () => void;
}

export interface WalkthroughStage {
  step: ShownStep | null;
  /** The card that explains the step. */
  card: RefObject<View | null>;
  pause: () => void;
}

export const WalkthroughStageContext = createContext<WalkthroughStage | null>(null);
