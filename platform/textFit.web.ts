const roundingPx = 0.5;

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
    element.style.fontSize = `${fontSize}px`;
    const available = element.clientWidth;
    const wanted = widthOfContent(element);
    if (available <= 0 || wanted <= available + roundingPx) return;
    element.style.fontSize = `${Math.max(minimumScale, available / wanted) * fontSize}px`;
  }

  shrink(text);
  // The text's own box may follow its content, so its surroundings tell when there is more or less room.
  const surroundings = new ResizeObserver(() => shrink(text));
  if (text.parentElement) surroundings.observe(text.parentElement);
  return () => surroundings.disconnect();
}
