import { type NoticeSource, stableId } from '@/apps/korvel/offline/notifications/notice';
import { dueToday } from '@/apps/korvel/offline/notifications/reminderSchedule';
import { PIN_REPLACED, pinInPlaceOfOwn } from './voidPinService';

/** Two devices that had not heard of each other may each have been given an Owner PIN: one of the two opens nothing. */
export const replacedPinNotices: NoticeSource = {
  for: ['settings.manage'],
  domains: [],
  async list(branch) {
    const pin = await pinInPlaceOfOwn(branch);
    if (!pin) return [];
    return [
      {
        id: stableId('owner-pin-replaced', pin.branchId, pin.updatedAt),
        category: 'security',
        priority: 'warning',
        title: 'Another Owner PIN holds now',
        message: PIN_REPLACED,
        relatedRoute: '/korvel/settings?tab=Security',
        createdAt: dueToday(pin.updatedAt),
        details: { module: 'Settings' },
        isTask: true,
        isOfDevice: true,
      },
    ];
  },
};
