/** In points of 1/72 inch. */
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
