/** Only a browser has a mouse that rests on something. */
export const nameUnderMouse = (_name: string | undefined): { onHoverIn?: () => void } => ({});
