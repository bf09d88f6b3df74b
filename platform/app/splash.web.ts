/** The page brings its start picture along, and shows it until there is something else to see. */
export function keepSplash(): void {}

/** A picture counts once it has arrived: on a weak connection that is a second after it was asked for. */
function hasDrawn(): boolean {
  const app = document.getElementById('root');
  if (!app) return false;
  const pictures = [...app.querySelectorAll('img')];
  return (
    Boolean(app.textContent?.trim() || app.querySelector('svg, input')) ||
    pictures.some(({ complete, naturalWidth }) => complete && naturalWidth > 0)
  );
}

export function hideSplash(): void {
  const picture = document.getElementById('opening');
  if (!picture) return;
  if (hasDrawn()) {
    picture.remove();
    return;
  }
  const drawing = new MutationObserver(removeOnceDrawn);
  function removeOnceDrawn() {
    if (!hasDrawn()) return;
    drawing.disconnect();
    document.removeEventListener('load', removeOnceDrawn, true);
    picture?.remove();
  }
  drawing.observe(document.body, { subtree: true, childList: true });
  document.addEventListener('load', removeOnceDrawn, true);
}
