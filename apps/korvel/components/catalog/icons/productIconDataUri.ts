import { getProductIconPalette } from '@/apps/korvel/services/catalog/productIcons';
import { type IconStroke, iconStrokes } from './iconStrokes';

const DEFAULT_COLOR = '#0F766E';

const toElement = ({
  d,
  fill = 'none',
  stroke = 'none',
  strokeWidth = 0,
  opacity = 1,
  transform,
}: IconStroke) =>
  `<path d="${d}" fill="${fill}" stroke="${stroke}" stroke-width="${strokeWidth}" opacity="${opacity}"${
    transform ? ` transform="${transform}"` : ''
  } stroke-linecap="round" stroke-linejoin="round"/>`;

/** The tile as a picture of its own. The pages for strangers are built with it, by `scripts/lib/publicPages.mjs`. */
export function productIconDataUri(key?: string, color: string = DEFAULT_COLOR): string {
  const palette = getProductIconPalette(key);
  const strokes = iconStrokes(key, palette, color === DEFAULT_COLOR ? undefined : color);
  const { glow, body, edge } = palette;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24"><defs><radialGradient id="glass" cx="0" cy="0" r="1" gradientUnits="userSpaceOnUse" gradientTransform="translate(7 5) rotate(43) scale(23)"><stop stop-color="${glow}"/><stop offset=".58" stop-color="${body}"/><stop offset="1" stop-color="${edge}"/></radialGradient></defs><rect x=".35" y=".35" width="23.3" height="23.3" rx="6.5" fill="url(#glass)" stroke="#fff" stroke-opacity=".92" stroke-width="1.45"/>${strokes.map(toElement).join('')}</svg>`;
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
}
