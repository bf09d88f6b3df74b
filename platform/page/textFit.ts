/** The phone shrinks a text to its line by itself. */
export const fitTextToLine:
  | ((text: unknown, options: { fontSize: number; minimumScale: number }) => () => void)
  | null = null;
