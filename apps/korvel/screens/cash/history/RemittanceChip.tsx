import type { Remittance } from '@/apps/korvel/offline/cash/types';
import { labelStatus } from '@/apps/korvel/services/remittance/remittanceDocuments';
import { KitStatusChip, type KitStatusTone } from '@/ui/kit/KitStatusChip';

const TONES: Partial<Record<Remittance['status'], KitStatusTone>> = {
  approved: 'success',
  completed: 'success',
  rejected: 'danger',
  needs_correction: 'danger',
  voided_duplicate: 'neutral',
  draft: 'neutral',
};

export const RemittanceChip = ({ status }: Pick<Remittance, 'status'>) => (
  <KitStatusChip label={labelStatus(status)} tone={TONES[status] ?? 'warning'} />
);
