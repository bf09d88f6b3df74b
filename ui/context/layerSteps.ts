import { createContext } from 'react';

/** Answers how to take it back. */
export type TakeStep = (goBack: () => void) => () => void;

/**
 * How the card over the page takes a step back: each card has steps of its own, and those on it find them
 * here.
 */
export const LayerSteps = createContext<TakeStep | undefined>(undefined);
