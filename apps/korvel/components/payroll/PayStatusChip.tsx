import type { PayStatus } from '@/apps/korvel/offline/payroll/payState';
import { KitStatusChip, type KitStatusTone } from '@/ui/kit/KitStatusChip';

export const PAYROLL_STATUS_META: Readonly<Record<PayStatus, { label: string; tone: KitStatusTone }>> = {
  draft: { label: 'Draft', tone: 'neutral' },
  ready: { label: 'Ready', tone: 'info' },
  validated: { label: 'Checked', tone: 'info' },
  approved: { label: 'Approved', tone: 'info' },
  locked: { label: 'Locked', tone: 'warning' },
  paid: { label: 'Paid', tone: 'success' },
  cancelled: { label: 'Voided', tone: 'danger' },
};

export interface PayStatusChipProps {
  status: PayStatus;
  revision: number;
}

export const PayStatusChip = ({ status, revision }: PayStatusChipProps) =>
  status === 'paid' && revision > 0 ? (
    <KitStatusChip label="Revised" color="#6D28D9" soft="#F0E9FF" />
  ) : (
    <KitStatusChip {...PAYROLL_STATUS_META[status]} />
  );
