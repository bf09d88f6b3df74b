/** Phones give the keyboard back by themselves. */
export const FocusBack = (): null => null;
