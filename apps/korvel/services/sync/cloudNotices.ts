import { type NoticeSource, stableId } from '@/apps/korvel/offline/notifications/notice';
import { cursorsOf } from '@/apps/korvel/offline/sync/syncCursors';

/** A week later it is told: whoever has looked by then knows. */
const TOLD_FOR_MS = 7 * 24 * 60 * 60 * 1000;

export const cloudNotices: NoticeSource = {
  for: ['settings.manage'],
  domains: [],
  async list(branch) {
    const [wentBackAt] = (await cursorsOf(branch))
      .flatMap(({ cloudWentBackAt }) => cloudWentBackAt ?? [])
      .sort()
      .reverse();
    if (!wentBackAt || Date.now() - Date.parse(wentBackAt) > TOLD_FOR_MS) return [];
    return [
      {
        id: stableId('cloud-went-back', branch.businessId, wentBackAt.slice(0, 10)),
        category: 'sync',
        priority: 'warning',
        title: 'The cloud was put back from an older copy',
        message:
          'Each device sends again what it still has. What was entered since that copy on a device that is lost may be missing: count the goods that came in since then.',
        createdAt: wentBackAt,
        details: { module: 'Sync' },
      },
    ];
  },
};
