import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';

export interface DisplayBackgroundOption {
  id: string;
  label: string;
  kind: 'solid' | 'gradient';
  /** From the top left corner to the bottom right one. */
  colors: readonly string[];
  /** Keeps whatever lies on the background readable. */
  contrastVeil: string;
}

function signature(id: BusinessVerticalId, name: string, ...colors: string[]): DisplayBackgroundOption {
  return {
    id: `signature-${id}`,
    label: `${name} · Signature`,
    kind: 'gradient',
    colors,
    contrastVeil: 'rgba(255,255,255,0.16)',
  };
}

const pastelTeal: DisplayBackgroundOption = {
  id: 'gradient-pastel-teal',
  label: '18 · Pastel Teal',
  kind: 'gradient',
  colors: ['#DDF5F0', '#BFE3DC', '#7DBEB5'],
  contrastVeil: 'rgba(255,255,255,0.1)',
};

export const DISPLAY_BACKGROUNDS: readonly DisplayBackgroundOption[] = [
  signature('retail', 'Korvel', '#F5FFFC', '#DDF6EF', '#BDE9DE'),
  signature('cafe', 'Pondro', '#F7FFFD', '#DCF5F0', '#C4E8DF'),
  signature('resto', 'Quimba', '#FFF9F3', '#FFE8D5', '#FFD1AD'),
  signature('hardware', 'Dastro', '#FAFBFC', '#E8EDF2', '#D5DEE7'),
  signature('fitness', 'Vigmo', '#FCFAFF', '#EEE7FC', '#DBCBF7'),
  signature('clinic', 'Solvani', '#F7FDFF', '#DEF4F8', '#C2E7EF'),
  signature('laundry', 'Nubra', '#F7FBFF', '#E0F0FF', '#C5E2FA'),
  signature('salon', 'Brelis', '#FFF9FC', '#FCE4F0', '#F4C9DE'),
  signature('duvozoz', 'Plenbo', '#FAFDF9', '#E4F2E7', '#CBE5D2'),
  signature('lawfirm', 'Tovani', '#FFFCF4', '#F8EDCB', '#E9D69C'),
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
