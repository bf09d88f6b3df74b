import { escapeDocumentText } from '@/apps/korvel/services/printing/documents/documentFields';

/** The colours of a paper, each "#" and six digits, large letters. */
export interface DocumentTheme {
  primaryColor: string;
  softColor: string;
  textColor: string;
}

const DARK_TEXT = '#17130A';

export const DEFAULT_DASTRO_DOCUMENT_THEME: DocumentTheme = {
  primaryColor: '#FFD323',
  softColor: '#FFF2A6',
  textColor: DARK_TEXT,
};

/** The colours for a shop of another trade: quiet, and light enough for a copier. */
export const PLAIN_DOCUMENT_THEME: DocumentTheme = {
  primaryColor: '#D5E8E5',
  softColor: '#F1F7F6',
  textColor: DARK_TEXT,
};

/** The colours that an owner can choose for the papers, the usual one first. */
export const DASTRO_DOCUMENT_THEME_PRESETS = [
  { label: 'Yellow', primaryColor: '#FFD323', softColor: '#FFF2A6' },
  { label: 'Blue', primaryColor: '#3B82F6', softColor: '#DBEAFE' },
  { label: 'Green', primaryColor: '#22C55E', softColor: '#DCFCE7' },
  { label: 'Orange', primaryColor: '#F97316', softColor: '#FFEDD5' },
  { label: 'Red', primaryColor: '#EF4444', softColor: '#FEE2E2' },
  { label: 'Purple', primaryColor: '#8B5CF6', softColor: '#EDE9FE' },
  { label: 'Gray', primaryColor: '#9CA3AF', softColor: '#F3F4F6' },
  { label: 'No color', primaryColor: '#FFFFFF', softColor: '#FFFFFF' },
] as const;

/** A colour, or the fallback: what people and other devices have written could otherwise end the attribute it stands in. */
export function normalizeDocumentColor(value: string | undefined, fallback: string): string {
  const color = (value ?? '').trim().toUpperCase();
  return /^#[0-9A-F]{6}$/.test(color) ? color : fallback;
}

/** The colours that a business has chosen for its papers. */
export function dastroDocumentTheme(
  profile: { documentPrimaryColor?: string; documentSoftColor?: string } | undefined,
): DocumentTheme {
  const { primaryColor, softColor } = DEFAULT_DASTRO_DOCUMENT_THEME;
  const primary = normalizeDocumentColor(profile?.documentPrimaryColor, primaryColor);
  const part = (start: number) => Number.parseInt(primary.slice(start, start + 2), 16);
  const brightness = (299 * part(1) + 587 * part(3) + 114 * part(5)) / 1000;
  return {
    primaryColor: primary,
    softColor: normalizeDocumentColor(profile?.documentSoftColor, softColor),
    textColor: brightness < 145 ? '#FFFFFF' : DARK_TEXT,
  };
}

const ICON = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" rx="20" fill="#4A5568"/><g transform="rotate(-45 48 48)"><rect x="43" y="34" width="10" height="46" rx="4" fill="#E2E8F0"/><path d="M28 20h34q8 0 10 12H60v6H32v-6h-4z" fill="#F8FAFC"/></g></svg>`;

/** The edition's mark. A picture of lines stays sharp on paper. */
export const dastroDocumentIconHtml = (className = 'brand-icon'): string =>
  `<img class="${escapeDocumentText(className)}" alt="Dastro" src="data:image/svg+xml,${encodeURIComponent(ICON)}">`;

const DETAIL_ICONS = {
  location:
    '<path d="M12 21s-7-6.2-7-11.5a7 7 0 0 1 14 0C19 14.8 12 21 12 21z"/><circle cx="12" cy="9.5" r="2.5"/>',
  customer: '<circle cx="12" cy="8" r="4"/><path d="M4.5 20.5c.5-3.7 3.6-5.5 7.5-5.5s7 1.8 7.5 5.5"/>',
  truck:
    '<path d="M2.5 6h11.5v10.5H9.5M4.5 16.5h-2V6M14 9.5h4l3.5 3.8v3.2h-2M15 16.5h-1"/><circle cx="7" cy="16.5" r="2"/><circle cx="17.3" cy="16.5" r="2"/>',
} as const;

export type DetailIcon = keyof typeof DETAIL_ICONS;

export const dastroDocumentDetailIconHtml = (kind: DetailIcon, className = 'detail-icon'): string =>
  `<svg class="${escapeDocumentText(className)}" viewBox="0 0 24 24" aria-hidden="true" fill="none" stroke="currentColor" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round">${DETAIL_ICONS[kind]}</svg>`;

const WIDE = 'MW@%';
const NARROW = "ilI1 .,'|";
const widthOf = (text: string) =>
  Array.from(text).reduce(
    (sum, letter) => sum + (WIDE.includes(letter) ? 1.25 : NARROW.includes(letter) ? 0.45 : 1),
    0,
  );

const VIEW_WIDTH = 360;

/** A business's name on one line or two, as large as the head of a paper allows. */
export function documentBusinessNameHtml(businessName: string): string {
  const name = businessName.trim() || 'Dastro';
  const limit = Math.max(21, widthOf(name) / 2 + 3);
  let [first, second] = ['', ''];
  for (const word of name.split(/\s+/)) {
    const candidate = first ? `${first} ${word}` : word;
    if (!second && widthOf(candidate) <= limit) first = candidate;
    else second = second ? `${second} ${word}` : word;
  }
  const lines = [first, second].filter(Boolean);
  const height = lines.length === 1 ? 36 : 50;
  const text = escapeDocumentText;
  const drawn = lines.map((line, index) => {
    const squeezed =
      widthOf(line) * 16 > VIEW_WIDTH ? ` textLength="${VIEW_WIDTH}" lengthAdjust="spacingAndGlyphs"` : '';
    const y = lines.length === 1 ? 30 : [19, 44][index];
    return `<text x="0" y="${y}"${squeezed} font-family="Arial, sans-serif" font-size="24" font-weight="800" fill="currentColor">${text(line)}</text>`;
  });
  return `<svg class="document-business-name" role="img" aria-label="${text(name)}" viewBox="0 0 ${VIEW_WIDTH} ${height}" preserveAspectRatio="xMinYMid meet" style="display:block;width:100%;height:auto;max-height:${height}px;min-width:0;overflow:hidden"><title>${text(name)}</title>${drawn.join('')}</svg>`;
}
