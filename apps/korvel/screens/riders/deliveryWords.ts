import type { DeliveryStatus, RiderAssignment } from '@/apps/korvel/offline/riders/riderRecords';
import { openLink } from '@/platform/page/links';
import type { KitStatusTone } from '@/ui/kit/KitStatusChip';

export const deliveryStatusMeta: Readonly<Record<DeliveryStatus, { label: string; tone: KitStatusTone }>> = {
  assigned: { label: 'Given to rider', tone: 'warning' },
  accepted: { label: 'Accepted', tone: 'info' },
  picked_up: { label: 'On the way', tone: 'info' },
  delivered: { label: 'Delivered', tone: 'success' },
  cancelled: { label: 'Cancelled', tone: 'neutral' },
  reassigned: { label: 'Given to another rider', tone: 'neutral' },
};

export const placeText = ({ address }: Pick<RiderAssignment, 'address'>): string =>
  address?.trim() || 'Customer destination';

export const openMap = (place: string): Promise<boolean> =>
  openLink(`https://www.google.com/maps/search/?api=1&query=${encodeURIComponent(place)}`);

export const call = (phone: string): Promise<boolean> => openLink(`tel:${phone.replace(/[^\d+]/g, '')}`);
