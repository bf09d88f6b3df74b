/*
 * Turns the result of the last update check into at most one notice. It starts no check itself:
 * without a stored check, an available update or a manifest the list is empty.
 */
import { type NoticeSource, stableId } from '@/apps/korvel/offline/notifications/notice';
import { fillText } from '@/platform/values/filledText';
import { getApkUpdateLastCheck } from './apkUpdateService';

export const updateNotices: NoticeSource = {
  for: ['settings.manage', 'store_profile.manage'],
  domains: [],
  async list() {
    const check = await getApkUpdateLastCheck();
    if (check?.status !== 'update_available' || !check.manifest) return [];
    const { latestVersion, required, publishedAt } = check.manifest;
    // The id is made from the version, not from the time of the check, so checking again for the
    // same version does not make a different notice.
    return [
      {
        id: stableId('app-update', latestVersion),
        category: 'sync',
        priority: required ? 'urgent' : 'info',
        title: 'An app update is ready',
        message: fillText('Version {version} can be installed.', { version: latestVersion }),
        relatedRoute: '/korvel/settings?tab=Updates',
        createdAt: publishedAt ?? check.checkedAt,
        details: { module: 'Updates' },
        isOfDevice: true,
      },
    ];
  },
};
