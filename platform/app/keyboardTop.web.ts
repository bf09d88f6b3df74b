/** A browser's window ends where the keyboard begins. */
export const onKeyboardTop = (_: (top: number | undefined) => void) => () => undefined;
