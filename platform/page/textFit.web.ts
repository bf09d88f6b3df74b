/** A line that fills its box to the last fraction of a pixel is cut all the same. */
const spare = 0.99;

function widthOfContent(element: HTMLElement): number {
  const range = document.createRange();
  range.selectNodeContents(element);
  return range.getBoundingClientRect().width;
}

/** Browsers cut a line that is too long; this makes its type smaller, as the phone does. Call the result to stop. */
export function fitTextToLine(
  text: unknown,
  { fontSize, minimumScale }: { fontSize: number; minimumScale: number },
): () => void {
  if (!(text instanceof HTMLElement)) return () => undefined;

  function shrink(element: HTMLElement) {
    // Most lines fit and were never changed: writing to them all the same would make the browser lay out the
    // page anew for each.
    if (element.style.fontSize) element.style.fontSize = `${fontSize}px`;
    // `clientWidth` would be rounded: half a pixel too much costs the last letters.
    const available = element.getBoundingClientRect().width;
    const wanted = widthOfContent(element);
    if (available <= 0 || wanted <= available + 0.05) return;
    element.style.fontSize = `${Math.max(minimumScale, (available / wanted) * spare) * fontSize}px`;
  }

  const { parentElement } = text;
  const roomNow = () => parentElement?.getBoundingClientRect().width;
  let room: number | undefined;
  let frame = 0;
  function makeFit(element: HTMLElement) {
    shrink(element);
    room = roomNow();
  }
  makeFit(text);
  // The text's own box may follow its content, so its surroundings tell when there is more or less room.
  const surroundings = new ResizeObserver(() => {
    cancelAnimationFrame(frame);
    // The surroundings may follow the text, too. Changed while the browser still reports sizes, they would be reported
    // again, which it calls an error.
    if (roomNow() !== room) frame = requestAnimationFrame(() => makeFit(text));
  });
  if (parentElement) surroundings.observe(parentElement);
  return () => {
    surroundings.disconnect();
    cancelAnimationFrame(frame);
  };
}
