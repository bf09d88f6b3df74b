const warn = (event: BeforeUnloadEvent) => event.preventDefault();

/** Has the browser ask whoever closes or reloads the page, until the answer is called. */
export function warnBeforePageExit(): () => void {
  window.addEventListener('beforeunload', warn);
  return () => window.removeEventListener('beforeunload', warn);
}
