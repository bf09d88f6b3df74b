import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { type WeeklyReport, weeklyReports } from '@/apps/korvel/offline/settings/weeklyReportRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { getConnectedEmail, getValidAccessToken } from '@/apps/korvel/services/printing/google/googleAccount';
import { carryOut } from '@/apps/korvel/services/session/rights/carryOut';
import { requireOwnerView } from '@/apps/korvel/services/session/rights/ownersDeeds';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { request } from '@/platform/cloud/http';
import { openCloud } from '@/platform/cloud/openCloud';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { businessDateIn, philippineBusinessDate, philippineMinute } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { type LastSend, ownSends } from './reportStores';

export type WeeklyReportResult = { sent: true } | { sent: false; reason: 'disabled' | 'not_due' | 'failed' };

export type WeeklyReportSettings = Pick<
  WeeklyReport,
  'enabled' | 'recipientEmail' | 'dayOfWeek' | 'hour' | 'include'
>;

const GMAIL = 'https://gmail.googleapis.com/gmail/v1/users/me/messages/send';
const AN_ADDRESS = /^[^@\s]+@[^@\s]+\.[^@\s]+$/;
const NO_ACCOUNT = 'Connect your Google account in Settings before sending weekly reports.';
const FAILED = 'Weekly report email failed.';
const NO_ADDRESS = 'Enter a valid report recipient email.';

/** Puts the note of the cloud's sender into words for the owner. */
function reasonOf(error: string): string {
  if (error === 'not_configured') return NO_ACCOUNT;
  if (error === 'no_recipient') return NO_ADDRESS;
  return error.startsWith('mail_service_') ? 'The mail service did not take it.' : error;
}

const messageOf = (error: unknown) => (error instanceof Error && error.message) || FAILED;
function inBase64(text: string): string {
  let bytes = '';
  for (const byte of new TextEncoder().encode(text)) bytes += String.fromCharCode(byte);
  return btoa(bytes);
}

/** Headers hold plain letters only: mail programs show "·" as something else. */
export const mailOf = (to: string, { subject, html }: { subject: string; html: string }): string =>
  [
    `To: ${to}`,
    `Subject: =?UTF-8?B?${inBase64(subject)}?=`,
    'MIME-Version: 1.0',
    'Content-Type: text/html; charset="UTF-8"',
    'Content-Transfer-Encoding: base64',
    '',
    inBase64(html).replace(/.{76}/g, '$&\r\n'),
  ].join('\r\n');

const inUrl = (text: string) => inBase64(text).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');

/** One sender at a time, and one mail a day, also with the clock of the cloud and with the owner's other devices. */
async function claim(branch: BranchScope, periodEnd: string, byHand: boolean): Promise<boolean> {
  const { businessId, branchId } = branch;
  if (!isCloudWorkspaceScope(businessId, branchId)) {
    return byHand || (await ownSends.of(businessId, branchId).latest()).periodEnd !== periodEnd;
  }
  const cloud = await openCloud();
  const answer = await cloud?.rpc('korvel_claim_weekly_report', {
    p_business_id: businessId,
    p_branch_id: branchId,
    p_period_end: periodEnd,
    p_by_hand: byHand,
  });
  if (!answer || answer.error) throw new Error(answer?.error?.message ?? 'Network request failed');
  return answer.data === true;
}

async function settle({ businessId, branchId }: BranchScope, periodEnd: string, error?: string) {
  if (!isCloudWorkspaceScope(businessId, branchId)) {
    const sent = error ? { error } : { periodEnd, sentAt: new Date().toISOString(), error: undefined };
    await ownSends.of(businessId, branchId).update((known) => ({ ...known, ...sent }));
    return;
  }
  const cloud = await openCloud();
  await cloud?.rpc('korvel_settle_weekly_report', {
    p_business_id: businessId,
    p_branch_id: branchId,
    p_period_end: periodEnd,
    p_error: error ?? null,
  });
}

async function sendByGoogle(token: string, to: string, page: { subject: string; html: string }) {
  const answer = await request(GMAIL, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify({ raw: inUrl(mailOf(to, page)) }),
  });
  if (answer.ok) return;
  if (answer.status === 403) {
    throw new UserActionError(
      'Google email permission is missing. Disconnect and reconnect Google in Settings, then approve Send email.',
    );
  }
  const reason = (await answer.text()).slice(0, 180);
  throw new UserActionError(
    fillText('Weekly report email failed ({status}): {reason}', { status: answer.status, reason }),
  );
}

/** Sends the report through the project's own mail service, which also sends when all devices are off. */
async function sendByCloud({ businessId, branchId }: BranchScope, recipientEmail: string): Promise<boolean> {
  const cloud = isCloudWorkspaceScope(businessId, branchId) ? await openCloud() : null;
  const answer = await cloud?.functions.invoke<{ status: string; reason?: string }>('korvel-weekly-report', {
    body: { action: 'send_now', businessId, branchId, recipientEmail },
  });
  if (!answer || answer.data?.status === 'not_configured') throw new UserActionError(NO_ACCOUNT);
  if (answer.data?.reason) throw new UserActionError(answer.data.reason);
  if (answer.error || answer.data?.status === 'failed') throw new UserActionError(FAILED);
  return answer.data?.status === 'sent';
}

/** Answers whether it went out: another one may have been quicker. */
async function send(branch: BranchScope, settings: WeeklyReportSettings, byHand: boolean): Promise<boolean> {
  const to = settings.recipientEmail.trim();
  if (!AN_ADDRESS.test(to)) throw new UserActionError(NO_ADDRESS);
  const token = await getValidAccessToken();
  if (!token) return sendByCloud(branch, to);
  const until = philippineBusinessDate();
  if (!(await claim(branch, until, byHand))) return false;
  try {
    // The code that reads and lays out a week is needed once a week.
    const { buildWeeklyReport } = await import('./weeklyReportMail');
    const page = await buildWeeklyReport(branch, { from: businessDateIn(-6), until }, settings.include);
    await sendByGoogle(token, to, page);
  } catch (error) {
    await settle(branch, until, messageOf(error)).catch(() => undefined);
    throw error;
  }
  await settle(branch, until);
  return true;
}

const inTurn = <T>(work: () => Promise<T>): Promise<T> =>
  keyValueStore.withLock('korvel.weekly-report', work);

export const weeklyReportEmailService = {
  async getSettings(branch: BranchScope): Promise<WeeklyReportSettings> {
    const known = await weeklyReports.get(branch, branch.branchId);
    if (known) return known;
    const recipientEmail = (await getConnectedEmail()) ?? '';
    return { enabled: false, recipientEmail, dayOfWeek: 1, hour: 8 };
  },

  async saveSettings(
    { businessId, branchId }: BranchScope,
    settings: WeeklyReportSettings,
  ): Promise<WeeklyReport> {
    const { enabled, recipientEmail, dayOfWeek, hour, include } = settings;
    if (enabled && !AN_ADDRESS.test(recipientEmail.trim())) {
      throw new UserActionError(NO_ADDRESS);
    }
    // It tells whoever gets it all that the owner knows.
    await requireOwnerView();
    return carryOut({
      right: 'settings.manage',
      async work(_session, together) {
        const record = {
          id: branchId,
          businessId,
          branchId,
          enabled,
          dayOfWeek,
          hour,
          include,
          recipientEmail: recipientEmail.trim(),
          updatedAt: '',
        };
        return (await weeklyReports.save([record], together))[0] ?? record;
      },
      event: () => ({
        id: `weekly-report:${branchId}:${Date.now()}`,
        eventType: 'settings.weekly_report',
        module: 'Settings',
        summary: 'Weekly report changed',
        action: enabled ? 'Weekly report turned on' : 'Weekly report turned off',
        businessId,
        branchId,
        entityType: 'settings',
        entityId: branchId,
        relatedRoute: '/korvel/reports',
      }),
    });
  },

  async lastSend({ businessId, branchId }: BranchScope): Promise<LastSend> {
    if (!isCloudWorkspaceScope(businessId, branchId)) return ownSends.of(businessId, branchId).latest();
    const cloud = await openCloud();
    const place = { p_business_id: businessId, p_branch_id: branchId };
    const answer = await cloud?.rpc('korvel_last_weekly_report', place);
    const last = (answer?.data as LastSend | null) ?? {};
    return last.error ? { ...last, error: reasonOf(last.error) } : last;
  },

  /** Says what the owner has to do first, where nothing here could send a report. */
  async missingSender({ businessId, branchId }: BranchScope): Promise<string | undefined> {
    if (await getValidAccessToken()) return undefined;
    const cloud = isCloudWorkspaceScope(businessId, branchId) ? await openCloud() : null;
    if (!cloud) return NO_ACCOUNT;
    const { data } = await cloud.functions.invoke<{ status: string }>('korvel-weekly-report', {
      body: { action: 'check' },
    });
    return data?.status === 'not_configured' ? NO_ACCOUNT : undefined;
  },

  async sendNow(branch: BranchScope, settings: WeeklyReportSettings): Promise<boolean> {
    await requireOwnerView();
    return inTurn(() => send(branch, settings, true));
  },

  /**
   * Sends the report by the owner's own mail account, if it is due. Without one, the clock of the cloud
   * sends.
   */
  async sendIfDue({
    businessId,
    branchId,
  }: Pick<KorvelSession, 'businessId' | 'branchId'>): Promise<WeeklyReportResult> {
    const branch = { businessId, branchId };
    const settings = await weeklyReports.get(branch, branchId);
    if (!settings?.enabled) return { sent: false, reason: 'disabled' };
    const today = philippineBusinessDate();
    const isDay = new Date(today).getUTCDay() === settings.dayOfWeek;
    const hour = Number(philippineMinute(Date.now()).slice(11, 13));
    if (!isDay || hour < settings.hour || !(await getValidAccessToken())) {
      return { sent: false, reason: 'not_due' };
    }
    try {
      return (await inTurn(() => send(branch, settings, false)))
        ? { sent: true }
        : { sent: false, reason: 'not_due' };
    } catch {
      return { sent: false, reason: 'failed' };
    }
  },
};
