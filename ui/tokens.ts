export const colors = {
  background: '#FAFBFB',
  surface: '#FFFFFF',
  surfaceSubtle: '#F4FBFA',
  border: '#E0EEEC',
  borderStrong: '#CDE8E5',
  text: '#10231C',
  textMuted: '#5D756B',
  textOnBrand: '#FFFFFF',
  brand: '#2E7D7A',
  brandDark: '#215E5C',
  brandTextSoft: '#EAF6F5',
  accentSoft: '#EAF6F5',
  accentSofter: '#F4FBFA',
  hover: '#4A9995',
  offlinePillBg: '#F4FBFA',
  offlinePillBorder: '#E0EEEC',
  offlinePillText: '#486157',
  glassOverlay: 'rgba(255,255,255,0.65)',
  glassBorder: 'rgba(255,255,255,0.7)',
  /** A backdrop-filter value, for the web only. */
  glassBlur: 'blur(24px)',
  sidebarBg: '#1B2B45',
  sidebarBgTop: '#1B2B45',
  sidebarBgBottom: '#111D30',
  sidebarItemActive: 'rgba(255,255,255,0.18)',
  sidebarItemHover: 'rgba(255,255,255,0.10)',
  sidebarControl: 'rgba(255,255,255,0.12)',
  logoPlateBg: 'rgba(255,255,255,0.12)',
  logoPlateBorder: 'rgba(255,255,255,0.18)',
  logoGlow: '#FFFFFF',
  sidebarLabelSoft: 'rgba(255,255,255,0.72)',
  success: '#2E7D7A',
  warning: '#B45F00',
  danger: '#B71C1C',
  successSoft: '#EAF6F5',
  warningSoft: '#FBF0E2',
  dangerSoft: '#FBEBEA',
  neutralSoft: '#F4FBFA',
  neutralText: '#5B6B61',
} as const;

export const spacing = { xs: 4, sm: 8, md: 12, lg: 16, xl: 20, xxl: 24, xxxl: 32 } as const;

export const radii = { sm: 8, md: 12, lg: 16, xl: 20, pill: 999 } as const;

export const fontSize = {
  caption: 11,
  body: 13,
  bodyLarge: 14,
  subtitle: 15,
  title: 18,
  display: 20,
  metric: 24,
} as const;

/** One step above the usual numbers: "regular" is 500. */
export const fontWeight = { regular: '500', medium: '600', semibold: '700', bold: '800' } as const;

export const shadows = {
  card: {
    shadowColor: '#0D3B39',
    shadowOpacity: 0.08,
    shadowRadius: 18,
    shadowOffset: { width: 0, height: 6 },
    elevation: 2,
  },
  drawer: {
    shadowColor: '#0D3B39',
    shadowOpacity: 0.18,
    shadowRadius: 28,
    shadowOffset: { width: 4, height: 0 },
    elevation: 16,
  },
} as const;

export const sizing = {
  sidebarExpanded: 224,
  sidebarCollapsed: 72,
  buttonHeight: 48,
  inputHeight: 48,
  controlHeight: 40,
  contentMaxWidth: 1200,
} as const;

/** Window widths. */
export const breakpoints = { mobile: 760, tablet: 1100 } as const;

export interface AccentPalette {
  primary: string;
  dark: string;
  soft: string;
  border: string;
  shadow: string;
  gradientFrom: string;
  gradientTo: string;
}

function palette(
  primary: string,
  dark: string,
  soft: string,
  border: string,
  shadow: string,
  gradientFrom: string,
  gradientTo: string,
): AccentPalette {
  return { primary, dark, soft, border, shadow, gradientFrom, gradientTo };
}

// biome-ignore format: one palette a line reads as the table that it is
export const moduleColors = {
  pos: palette('#0D9488', '#0B7A70', '#E6FBF7', '#99E6DC', 'rgba(13,148,136,0.30)', '#14B8A6', '#0D9488'),
  transactions: palette('#0F766E', '#0C5D57', '#E7F7F4', '#A8DED6', 'rgba(15,118,110,0.28)', '#14B8A6', '#0F766E'),
  inventory: palette('#2563EB', '#1D4FC7', '#EAF1FF', '#B7CFFB', 'rgba(37,99,235,0.28)', '#3B82F6', '#1D4ED8'),
  purchase_order: palette('#EA580C', '#C2470A', '#FFF1E6', '#FBCBA0', 'rgba(234,88,12,0.28)', '#F97316', '#C2410C'),
  customer: palette('#0F8B85', '#0B6E69', '#E6F7F5', '#A3DFD8', 'rgba(15,139,133,0.26)', '#14B8A6', '#0F766E'),
  bills: palette('#5B4BC4', '#483AA3', '#EFEDFB', '#CCC5F0', 'rgba(91,75,196,0.26)', '#6D5DD3', '#4938A8'),
  expenses: palette('#EA580C', '#C2470A', '#FFF1E6', '#FBCBA0', 'rgba(234,88,12,0.28)', '#F97316', '#C2410C'),
  cash: palette('#059669', '#04785A', '#E6FBF3', '#A6E9CF', 'rgba(5,150,105,0.28)', '#10B981', '#047857'),
  credit: palette('#DC2626', '#B91C1C', '#FEECEC', '#F7B7B7', 'rgba(220,38,38,0.26)', '#EF4444', '#B91C1C'),
  payroll: palette('#2563EB', '#1D4FC7', '#EAF1FF', '#B7CFFB', 'rgba(37,99,235,0.26)', '#3B82F6', '#1D4ED8'),
  reports: palette('#6D28D9', '#571FAE', '#F1EBFE', '#D6C4F9', 'rgba(109,40,217,0.26)', '#8B5CF6', '#5B21B6'),
  attendance: palette('#0D9488', '#0B7A70', '#E6FBF7', '#99E6DC', 'rgba(13,148,136,0.26)', '#14B8A6', '#0D9488'),
  timeline_audit: palette('#0D9488', '#0B7A70', '#E6FBF7', '#99E6DC', 'rgba(13,148,136,0.24)', '#14B8A6', '#0D9488'),
  accessories: palette('#3B82F6', '#2563EB', '#EAF1FF', '#B7CFFB', 'rgba(59,130,246,0.24)', '#60A5FA', '#2563EB'),
  roles: palette('#2563EB', '#1D4FC7', '#EAF1FF', '#B7CFFB', 'rgba(37,99,235,0.22)', '#3B82F6', '#1D4ED8'),
  settings: palette('#2563EB', '#1D4FC7', '#EAF1FF', '#B7CFFB', 'rgba(37,99,235,0.22)', '#3B82F6', '#1D4ED8'),
  learning_hub: palette('#D97706', '#9A5200', '#FEF6E0', '#F6DE9B', 'rgba(217,119,6,0.26)', '#F5BE0B', '#D97706'),
} as const;

export const paymentMethodColors = {
  cash: { primary: '#16A34A', soft: '#E8FBEF', border: '#A7E8BE' },
  check: { primary: '#0F766E', soft: '#E6FFFB', border: '#99E6DC' },
  card: { primary: '#2563EB', soft: '#EAF1FF', border: '#B7CFFB' },
  gcash: { primary: '#0EA5E9', soft: '#E7F7FE', border: '#A9E1F5' },
  maya: { primary: '#65A30D', soft: '#F2FBE8', border: '#CDEBAA' },
  qrph: { primary: '#7C3AED', soft: '#F3ECFE', border: '#D4C1FA' },
  bank_transfer: { primary: '#4F46E5', soft: '#EEEDFE', border: '#C7C3F9' },
  store_credit: { primary: '#D97706', soft: '#FFF4E2', border: '#F6D39B' },
  gift_card: { primary: '#DB2777', soft: '#FDEAF3', border: '#F5B9D8' },
  utang: { primary: '#0891B2', soft: '#E4F9FC', border: '#A6E4EF' },
  others: { primary: '#64748B', soft: '#F1F5F9', border: '#CBD5E1' },
} as const;

export type ModuleColorKey = keyof typeof moduleColors;
export type PaymentMethodColorKey = keyof typeof paymentMethodColors;
