/** The page brings its start picture along, and shows it until there is something else to see. */
export function keepSplash(): void {}

function hasDrawn(): boolean {
  return document.querySelector('#root :is(img, svg, input, button, [role])') !== null;
}

export function hideSplash(): void {
  const picture = document.getElementById('opening');
  if (!picture) return;
  if (hasDrawn()) {
    picture.remove();
    return;
  }
  const drawing = new MutationObserver(() => {
    if (!hasDrawn()) return;
    drawing.disconnect();
    picture.remove();
  });
  drawing.observe(document.body, { subtree: true, childList: true });
}
