import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';
import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';

export interface DisplayBackgroundOption {
  id: string;
  label: string;
  kind: 'solid' | 'gradient';
  /** From the top left corner to the bottom right one. */
  colors: readonly string[];
  /** Keeps whatever lies on the background readable. */
  contrastVeil: string;
}

const pastelTeal: DisplayBackgroundOption = {
  id: 'gradient-pastel-teal',
  label: '18 · Pastel Teal',
  kind: 'gradient',
  colors: ['#DDF5F0', '#BFE3DC', '#7DBEB5'],
  contrastVeil: 'rgba(255,255,255,0.1)',
};

export const DISPLAY_BACKGROUNDS: readonly DisplayBackgroundOption[] = [
  ...BUSINESS_VERTICALS.map(
    ({ id, name, background }): DisplayBackgroundOption => ({
      id: `signature-${id}`,
      label: `${name} · Signature`,
      kind: 'gradient',
      colors: background,
      contrastVeil: 'rgba(255,255,255,0.16)',
    }),
  ),
  pastelTeal,
];

export function getDisplayBackground(id?: string): DisplayBackgroundOption {
  return DISPLAY_BACKGROUNDS.find((option) => option.id === id) ?? pastelTeal;
}

// Stand-in: every branch has the background of its vertical until the settings offer a choice.
export const displayPreferenceService = {
  peek(_businessId: string, _branchId: string, verticalId?: BusinessVerticalId): string {
    return verticalId ? `signature-${verticalId}` : pastelTeal.id;
  },
  async get(businessId: string, branchId: string, verticalId?: BusinessVerticalId): Promise<string> {
    return displayPreferenceService.peek(businessId, branchId, verticalId);
  },
  subscribe(_listener: (businessId: string, branchId: string, id: string) => void): () => void {
    return () => {};
  },
};
