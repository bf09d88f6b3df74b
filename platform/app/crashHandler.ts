export type UncaughtErrorHandler = (error: unknown, isFatal?: boolean) => void;

interface ErrorUtilities {
  getGlobalHandler?: () => UncaughtErrorHandler | undefined;
  setGlobalHandler?: (handler: UncaughtErrorHandler) => void;
}

/** Answers how to put the handler before it back; does nothing where the app cannot set one. */
export function replaceGlobalErrorHandler(handler: UncaughtErrorHandler): () => void {
  const utilities = (globalThis as { ErrorUtils?: ErrorUtilities }).ErrorUtils;
  if (!utilities?.setGlobalHandler) return () => undefined;
  const before = utilities.getGlobalHandler?.();
  utilities.setGlobalHandler(handler);
  return () => {
    if (before) utilities.setGlobalHandler?.(before);
  };
}
