import { type ActivityEvent, activityColors } from '@/apps/korvel/services/activity/activityEvent';
import { type ActivitySource, findAmong } from '@/apps/korvel/services/activity/activitySource';
import { joined } from '@/platform/values/filledText';
import { isRefused, loginActivityService } from './loginActivityService';

/**
 * Tells of failed logins. Before anybody has signed in, a device belongs to no branch: whoever works on it
 * next reads who tried. The trail tells of the others.
 */
export const loginActivities: ActivitySource = {
  tells: 'approval',
  async read(_branch, page) {
    const failed = (await loginActivityService.list())
      .filter(isRefused)
      .flatMap(({ id, email, message, timestamp, businessId }): ActivityEvent[] =>
        businessId || timestamp < page.from || timestamp > page.until
          ? []
          : [
              {
                id: `login:${id}`,
                type: 'login_failed',
                category: 'approval',
                title: 'Login failed',
                description: joined(email, message),
                color: activityColors.red,
                hasFailed: true,
                createdAt: timestamp,
              },
            ],
      );
    return findAmong(page, async (limit, offset) => failed.slice(offset, offset + limit));
  },
};
