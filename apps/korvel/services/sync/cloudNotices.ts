import { type NoticeSource, stableId } from '@/apps/korvel/offline/notifications/notice';
import { cursorsOf, wentBackLately } from '@/apps/korvel/offline/sync/syncCursors';

export const cloudNotices: NoticeSource = {
  for: ['settings.manage'],
  domains: [],
  async list(branch) {
    const [wentBackAt] = (await cursorsOf(branch))
      .filter(wentBackLately)
      .flatMap(({ cloudWentBackAt }) => cloudWentBackAt ?? [])
      .sort()
      .reverse();
    if (!wentBackAt) return [];
    return [
      {
        id: stableId('cloud-went-back', branch.businessId, wentBackAt.slice(0, 10)),
        category: 'sync',
        priority: 'warning',
        title: 'The cloud was put back from an older copy',
        message:
          'Each device sends again what it still has. Log in this week on those that only your staff use: what they may not change waits there for you. If a device is lost, count your goods.',
        createdAt: wentBackAt,
        details: { module: 'Sync' },
      },
    ];
  },
};
