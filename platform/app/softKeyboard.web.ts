/** More than an address bar that slides away, less than the lowest keyboard. */
const LOWEST_KEYBOARD = 140;

const takesText = (element: Element | null) => element?.matches('input, textarea') ?? false;

/** A browser doesn't say: the page gets lower while somebody types. */
export function onSoftKeyboard(listener: (shown: boolean) => void): () => void {
  const view = window.visualViewport;
  if (!view || navigator.maxTouchPoints === 0) return () => undefined;
  let full = { width: view.width, height: view.height };
  let wasShown = false;
  const look = () => {
    const { width, height } = view;
    if (width !== full.width || height > full.height) full = { width, height };
    const shown = takesText(document.activeElement) && full.height - height >= LOWEST_KEYBOARD;
    if (shown !== wasShown) listener(shown);
    wasShown = shown;
  };
  view.addEventListener('resize', look);
  return () => view.removeEventListener('resize', look);
}
