/** The page brings its start picture along, and shows it until there is something else to see. */
export function keepSplash(): void {}

function hasDrawn(): boolean {
  const app = document.getElementById('root');
  return Boolean(app?.textContent?.trim() || app?.querySelector('img, svg, input'));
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
