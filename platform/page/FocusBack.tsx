/** Whether a layer stays as it is, with all that is half typed on it, while another page lies over its own. */
export const keepsCoveredLayers: boolean = false;

/** Phones give the keyboard back by themselves. */
export const FocusBack = (_: { isOpen: boolean; isCovered: boolean }): null => null;
