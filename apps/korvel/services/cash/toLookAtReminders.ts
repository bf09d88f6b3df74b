import { readUndecided } from '@/apps/korvel/offline/cash/toLookAtRecords';
import { type NoticeSource, stableId } from '@/apps/korvel/offline/notifications/notice';
import { fillText } from '@/platform/values/filledText';

/** Reminds of what the cloud took in without knowing that it is all right. */
export const toLookAtReminders: NoticeSource = {
  for: ['remittance.approve'],
  domains: ['to_look_at'],
  async list(branch) {
    const { newest, count, onlyFor } = await readUndecided(branch);
    if (!newest) return [];
    return [
      {
        id: stableId('to-look-at', branch.branchId),
        category: 'security',
        priority: 'urgent',
        title:
          count === 1
            ? 'One sale or void needs a look'
            : fillText('{count} sales and voids need a look', { count }),
        message: onlyFor ?? 'Somebody did them without a PIN or a right that the cloud knows of.',
        relatedRoute: '/korvel/to-look-at',
        createdAt: newest.at,
        isTask: true,
      },
    ];
  },
};
