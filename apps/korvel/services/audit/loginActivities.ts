import { type ActivityEvent, activityColors } from '@/apps/korvel/services/activity/activityEvent';
import {
  type ActivityPage,
  type ActivitySource,
  findAmong,
} from '@/apps/korvel/services/activity/activitySource';
import { joined } from '@/platform/values/filledText';
import { isRefused, loginActivityService } from './loginActivityService';

const refusedBetween = async ({ from, until }: Pick<ActivityPage, 'from' | 'until'>) =>
  (await loginActivityService.list()).filter(
    (login) => isRefused(login) && !login.businessId && login.timestamp >= from && login.timestamp <= until,
  );

/**
 * Tells of failed logins. Before anybody has signed in, a device belongs to no branch: whoever works on it
 * next reads who tried. The trail tells of the others.
 */
export const loginActivities: ActivitySource = {
  tells: 'approval',
  isOfDevice: true,
  count: async (_branch, times) => (await refusedBetween(times)).length,
  async read(_branch, page) {
    const refused = (await refusedBetween(page)).map(
      ({ id, email, message, timestamp }): ActivityEvent => ({
        id: `login:${id}`,
        type: 'login_failed',
        category: 'approval',
        title: 'Login failed',
        description: joined(email, message),
        color: activityColors.red,
        hasFailed: true,
        createdAt: timestamp,
      }),
    );
    return findAmong(page, async (limit, offset) => refused.slice(offset, offset + limit));
  },
};
