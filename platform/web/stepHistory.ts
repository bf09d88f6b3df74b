type StepTaker = () => boolean;

/** Of the page that has steps: true when it knew the entry that the browser has come to. */
let taker: StepTaker | null = null;

export function setStepTaker(next: StepTaker): () => void {
  taker = next;
  return () => {
    if (taker === next) taker = null;
  };
}

/**
 * Called before the router begins to listen, since a browser's window tells its listeners in that order. The router hears
 * nothing of steps: it would draw a page that was opened by its address anew, and with it all that was typed there.
 */
export function hearStepsFirst(): void {
  window.addEventListener('popstate', (event) => {
    if (taker?.()) event.stopImmediatePropagation();
  });
}
