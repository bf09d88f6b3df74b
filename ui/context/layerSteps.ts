import { createContext } from 'react';

/** Answers how to take it back. */
export type TakeStep = (goBack: () => void) => () => void;

/** Of the card over the page that something lies on: each card has one of its own. */
export const LayerSteps = createContext<TakeStep | undefined>(undefined);
