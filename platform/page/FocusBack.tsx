/** Phones give the keyboard back by themselves. */
export const FocusBack = (_: { isOpen: boolean }): null => null;
