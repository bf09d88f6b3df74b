export type KitStatusTone = 'success' | 'warning' | 'danger' | 'info' | 'neutral';

export interface KitStatusChipProps {
  label: string;
  tone?: KitStatusTone;
  /** In place of the tone's text colour. */
  color?: string;
  /** In place of the tone's background. */
  soft?: string;
}

export function KitStatusChip(_props: KitStatusChipProps) {
  return null;
}
