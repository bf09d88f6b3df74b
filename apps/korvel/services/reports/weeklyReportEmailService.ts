import type { KorvelSession } from '@/apps/korvel/offline/session/records';

export type WeeklyReportResult = { sent: true } | { sent: false; reason: 'disabled' | 'not_due' | 'failed' };

// Stand-in: the report goes out by e-mail once reports exist; until then nobody can have turned it on.
export const weeklyReportEmailService = {
  async sendIfDue(_session: KorvelSession): Promise<WeeklyReportResult> {
    return { sent: false, reason: 'disabled' };
  },
};
