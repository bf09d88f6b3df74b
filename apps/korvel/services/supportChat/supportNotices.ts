import { type NoticeSource, stableId } from '@/apps/korvel/offline/notifications/notice';
import { customerSupportService } from './customerSupportService';

export const supportNotices: NoticeSource = {
  for: ['notifications.view'],
  domains: ['support'],
  isRemote: true,
  isPersonal: true,
  async list() {
    const replies = await customerSupportService.listReplyAlerts();
    const newest = new Map([...replies].reverse().map((reply) => [reply.ticketId, reply]));
    return [...newest.values()].map(({ ticketId, subject, preview, createdAt }) => ({
      id: stableId('support-reply', ticketId),
      category: 'sync',
      priority: 'info',
      title: 'Support has answered',
      message: preview,
      relatedRoute: '/korvel/learning-center?support=1',
      relatedEntityId: ticketId,
      createdAt,
      details: { module: 'Support', previousValue: subject },
    }));
  },
};
