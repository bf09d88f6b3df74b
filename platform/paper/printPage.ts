/** A size in points of 1/72 inch. */
export interface PageSize {
  width: number;
  height: number;
}

const MM = 72 / 25.4;
const A4 = { width: 210, height: 297 };

/** What a document says of its paper in its "@page" rule; A4 where it says nothing. */
export function pageSizeOf(html: string): PageSize {
  const [, size = ''] = /@page\s*\{[^}]*\bsize:\s*([^;}]+)/i.exec(html) ?? [];
  const [width = A4.width, height = A4.height] = (size.match(/[\d.]+(?=\s*mm)/gi) ?? []).map(Number);
  const isTurned = /landscape/i.test(size);
  const [across, down] = isTurned ? [height, width] : [width, height];
  return { width: Math.round(across * MM), height: Math.round(down * MM) };
}

/** Documents that are opened as a page of their own print themselves; here the app does. */
export const PRINTS_ITSELF = '<script>window.print()</script>';

/** Makes each copy of a document as large as its part of the sheet. The one script that a printed page may run. */
export const FITS_COPIES = `(function () {
  function fit(copy) {
    var content = copy.firstElementChild, height = copy.clientHeight - 2, width = copy.clientWidth - 2;
    var low = 0.08, high = 1;
    for (var step = 0; step < 16; step += 1) {
      var scale = (low + high) / 2;
      content.style.transform = 'none';
      content.style.width = width / scale + 'px';
      var fits = content.scrollHeight * scale <= height && content.scrollWidth * scale <= width + 1;
      if (fits) low = scale; else high = scale;
    }
    content.style.width = width / low + 'px';
    content.style.transform = 'scale(' + low + ')';
  }
  function fitAll() { document.querySelectorAll('.document-copy').forEach(fit); }
  addEventListener('load', fitAll);
  addEventListener('beforeprint', fitAll);
  if (document.fonts) document.fonts.ready.then(fitAll);
})();`;
