import type { VisitStatus } from '@/apps/korvel/offline/orders/visitStages';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';

const LOOKS: Readonly<Record<VisitStatus, { label: string; soft: string; color: string }>> = {
  scheduled: { label: 'Scheduled', soft: '#EAF1FF', color: '#1D4FC7' },
  checked_in: { label: 'Checked In', soft: '#FFF3DB', color: '#8A4B00' },
  waiting: { label: 'Waiting', soft: '#FFF3DB', color: '#8A4B00' },
  in_service: { label: 'In Service', soft: '#F0EAFE', color: '#6D28D9' },
  completed: { label: 'Completed', soft: '#E4F8EF', color: '#047857' },
  cancelled: { label: 'Cancelled', soft: '#F3F4F6', color: '#4B5563' },
  no_show: { label: 'No Show', soft: '#FDECEC', color: '#B91C1C' },
};

export const visitStatusLabel = (status: VisitStatus): string => LOOKS[status].label;

export const VisitStatusChip = ({ status }: { status: VisitStatus }) => <KitStatusChip {...LOOKS[status]} />;
