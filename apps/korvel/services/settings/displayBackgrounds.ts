import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';

export interface DisplayBackgroundOption {
  id: string;
  label: string;
  kind: 'solid' | 'gradient';
  /** The colours from the top left corner to the bottom right one. */
  colors: readonly string[];
  /** Keeps whatever lies on the background readable. */
  contrastVeil: string;
}

/** Id, name, how strong the white layer is, and one colour or more. */
// biome-ignore format: one background a line reads as the table that it is

const CHOICES = [
  ['solid-seafoam', '19 · Seafoam', 0.08, ['#BFE3DC']],
  ['solid-soft-teal', '20 · Soft Teal', 0.08, ['#8FCBC2']],
  ['solid-lilac', '22 · Lilac', 0.08, ['#D8C9EE']],
  ['solid-purple-mist', '23 · Purple Mist', 0.08, ['#C5B8DA']],
  ['gradient-champagne', '02 · Champagne', 0.1, ['#FFF5D9', '#E8C98B', '#A98245']],
  ['gradient-rose-gold', '09 · Rose Gold', 0.1, ['#F0C1B7', '#C98F83', '#6F4541']],
  ['gradient-pastel-teal', '18 · Pastel Teal', 0.1, ['#DDF5F0', '#BFE3DC', '#7DBEB5']],
  ['gradient-pastel-lavender', '21 · Pastel Lavender', 0.1, ['#EEE8FA', '#D8C9EE', '#B6A3D8']],
  ['aurora-teal-pink', 'Aurora', 0.08, ['#B9F2E8', '#E8D8F4', '#FFCEDB']],
  ['glacier-blue', 'Glacier', 0.08, ['#EDF9FF', '#A9DDF2', '#83BCE5']],
  ['deep-teal-glass', 'Deep Teal', 0.12, ['#BFE7DF', '#4A9F95', '#145B5A']],
  ['lime-glass', 'Fresh Lime', 0.08, ['#F4FFD2', '#CBEA78', '#85B96B']],
  ['periwinkle-glass', 'Periwinkle', 0.1, ['#F1F0FF', '#C8C9F8', '#979BE0']],
  ['lilac-peach-glass', 'Lilac Peach', 0.08, ['#EEE0FA', '#F4D8E5', '#FFD3B7']],
  ['coral-pink-glass', 'Coral Bloom', 0.1, ['#FFF0ED', '#F8C3C7', '#E99BA5']],
  ['dreamy-pink-blue', 'Dreamy Sky', 0.08, ['#FFDCE9', '#DCDCF8', '#BBDDF8']],
] as const;

const veilOf = (strength: number) => `rgba(255,255,255,${strength})`;

export const DISPLAY_BACKGROUNDS: readonly DisplayBackgroundOption[] = [
  ...BUSINESS_VERTICALS.map(
    ({ id, name, background }): DisplayBackgroundOption => ({
      id: `signature-${id}`,
      label: `${name} · Signature`,
      kind: 'gradient',
      colors: background,
      contrastVeil: veilOf(0.16),
    }),
  ),
  ...CHOICES.map(
    ([id, label, veil, colors]): DisplayBackgroundOption => ({
      id,
      label,
      kind: colors.length > 1 ? 'gradient' : 'solid',
      colors,
      contrastVeil: veilOf(veil),
    }),
  ),
];

export const backgroundOf = (id: unknown) => DISPLAY_BACKGROUNDS.find((option) => option.id === id);
