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

  shrink(text);
  // The text's own box may follow its content, so its surroundings tell when there is more or less room.
  const surroundings = new ResizeObserver(() => shrink(text));
  if (text.parentElement) surroundings.observe(text.parentElement);
  return () => surroundings.disconnect();
}
