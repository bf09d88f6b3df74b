export type UncaughtErrorHandler = (error: unknown, isFatal?: boolean) => void;

/** A page lives on after an uncaught error: the handler hears of it, the browser still writes its own report. */
export function replaceGlobalErrorHandler(handler: UncaughtErrorHandler): () => void {
  const onError = (event: ErrorEvent) => handler(event.error ?? event.message, false);
  const onRejection = (event: PromiseRejectionEvent) => handler(event.reason, false);
  window.addEventListener('error', onError);
  window.addEventListener('unhandledrejection', onRejection);
  return () => {
    window.removeEventListener('error', onError);
    window.removeEventListener('unhandledrejection', onRejection);
  };
}
