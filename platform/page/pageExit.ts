/** An app is not closed by mistake the way a browser's tab is. Answers the way to stop. */
export const warnBeforePageExit = (): (() => void) => () => undefined;
