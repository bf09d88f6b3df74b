/**
 * Defines the colour themes and logo choices of the planner as plain data. A theme reaches the
 * components through the text theme context, where they read its colours and mode. Dark Emerald
 * stands on its own as well as first in the list, because that context uses it as its default.
 */
export interface PlannerTheme {
  id: string;
  name: string;
  /**
   * Decides the ink on a primary button: dark themes start from a fixed near-black, light ones
   * from their text colour. It has to fit the colours below, as nothing derives it from them.
   */
  mode: 'dark' | 'light';
  /**
   * Colours that pass through readableInk must be written as # and six hex digits, because it cuts
   * them into three pairs. A short form such as #111 or a colour name would not give valid
   * numbers.
   */
  colors: {
    background: string;
    /**
     * The ground of a flat card.
     */
    surface: string;
    /**
     * The ground of a raised card and of a secondary button.
     */
    elevated: string;
    text: string;
    /**
     * On a raised card this is darkened or lightened until it can be read there, so the value
     * shown may differ from the one written here.
     */
    muted: string;
    /**
     * Fills the primary button. Where it equals the text colour, as in Minimal Black & White, the
     * button's label starts from the background colour instead.
     */
    accent: string;
    accentSoft: string;
    danger: string;
    warning: string;
    success: string;
    border: string;
  };
}

/**
 * One choice of logo, drawn from characters and not from an image.
 */
export interface LogoStyle {
  id: string;
  label: string;
  mark: string;
}

/**
 * Also the default of the theme context, so components outside a provider get these colours.
 */
export const darkEmerald: PlannerTheme = {
  id: 'dark-emerald',
  name: 'Dark Emerald',
  mode: 'dark',
  colors: {
    background: '#07130f',
    surface: '#0d1f19',
    elevated: '#132b23',
    text: '#f3fbf7',
    muted: '#9db8ad',
    accent: '#2dd17d',
    accentSoft: '#1d5f42',
    danger: '#ff6b6b',
    warning: '#f7c948',
    success: '#2dd17d',
    border: '#214236',
  },
};

/** The first one is the fallback everywhere. */
export const themes: readonly PlannerTheme[] = [
  darkEmerald,
  {
    id: 'light-emerald',
    name: 'Light Emerald',
    mode: 'light',
    colors: {
      background: '#f4fbf7',
      surface: '#ffffff',
      elevated: '#e5f5ee',
      text: '#10231c',
      muted: '#5d756b',
      accent: '#0d9f61',
      accentSoft: '#c9f0dd',
      danger: '#c24141',
      warning: '#b7791f',
      success: '#0d9f61',
      border: '#d6e7df',
    },
  },
  {
    id: 'pink-planner',
    name: 'Pink Planner',
    mode: 'light',
    colors: {
      background: '#fff6f9',
      surface: '#ffffff',
      elevated: '#ffe4ef',
      text: '#341522',
      muted: '#8b5f70',
      accent: '#e74684',
      accentSoft: '#ffd1e2',
      danger: '#c24141',
      warning: '#b7791f',
      success: '#15803d',
      border: '#f8c9dc',
    },
  },
  {
    id: 'lavender',
    name: 'Lavender',
    mode: 'light',
    colors: {
      background: '#f8f6ff',
      surface: '#ffffff',
      elevated: '#ece7ff',
      text: '#21173a',
      muted: '#6f6591',
      accent: '#7c5cff',
      accentSoft: '#ddd6ff',
      danger: '#c24141',
      warning: '#b7791f',
      success: '#15803d',
      border: '#ded6fb',
    },
  },
  {
    id: 'ocean-blue',
    name: 'Ocean Blue',
    mode: 'dark',
    colors: {
      background: '#06141d',
      surface: '#0d2230',
      elevated: '#133247',
      text: '#f2f9ff',
      muted: '#9ab4c8',
      accent: '#3bb6ff',
      accentSoft: '#185778',
      danger: '#ff6b6b',
      warning: '#f7c948',
      success: '#38d39f',
      border: '#214761',
    },
  },
  {
    id: 'soft-neutral',
    name: 'Soft Neutral',
    mode: 'light',
    colors: {
      background: '#f7f6f2',
      surface: '#ffffff',
      elevated: '#ebe8df',
      text: '#20201d',
      muted: '#737067',
      accent: '#6f8f62',
      accentSoft: '#dfe8d8',
      danger: '#b91c1c',
      warning: '#a16207',
      success: '#166534',
      border: '#dfdacf',
    },
  },
  {
    id: 'minimal-bw',
    name: 'Minimal Black & White',
    mode: 'light',
    colors: {
      background: '#f7f7f7',
      surface: '#ffffff',
      elevated: '#eeeeee',
      text: '#111111',
      muted: '#666666',
      accent: '#111111',
      accentSoft: '#dedede',
      danger: '#b91c1c',
      warning: '#92400e',
      success: '#166534',
      border: '#d9d9d9',
    },
  },
];

/**
 * The ids are distinct but the marks are not: both wordmarks read the same, so a choice has to be
 * told apart by its id.
 */
export const logoStyles: readonly LogoStyle[] = [
  { id: 'minimal-m', label: 'Minimal M.', mark: 'M.' },
  { id: 'mv-monogram', label: 'MV monogram', mark: 'MV' },
  { id: 'peso-icon', label: 'Peso icon', mark: '₱' },
  { id: 'planner-icon', label: 'Planner icon', mark: '□' },
  { id: 'piggy-icon', label: 'Piggy icon', mark: 'P' },
  { id: 'leaf-growth', label: 'Leaf/growth icon', mark: '↗' },
  { id: 'custom-initials', label: 'Custom initials', mark: 'MR' },
  { id: 'professional-wordmark', label: 'Professional wordmark', mark: 'MIREVO' },
  { id: 'planner-wordmark', label: 'Planner wordmark', mark: 'MIREVO' },
];
