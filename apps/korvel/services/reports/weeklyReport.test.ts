/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('./weeklyReportEmailService') as typeof import('./weeklyReportEmailService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('the week goes out once, whoever sends it, also after the settings were saved meanwhile', async () => {
  const { cloud, session, openTill, end, shop } = await openTestBusiness({ load });
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  const [{ own }, { own: other }] = [await openTill(), await openTill()];
  await own.enterWorkplace(session);
  await other.enterWorkplace(session);
  const today = new Date(Date.now() + 8 * 3_600_000).getUTCDay();
  const settings = { enabled: true, recipientEmail: 'nena@tindahan.example', dayOfWeek: today, hour: 0 };
  await own.weeklyReportEmailService.saveSettings(branch, settings);

  // The clock of the cloud finds it, and nobody else is told who is due.
  const key = await cloud.serviceKey();
  const headers = { apikey: key, authorization: `Bearer ${key}`, 'content-type': 'application/json' };
  const due = async () => {
    const question = { method: 'POST', headers, body: '{}' };
    return (await fetch(`${cloud.url}/rest/v1/rpc/korvel_due_weekly_reports`, question)).json();
  };
  await until(async () => (await due()).length === 1);
  expect((await shop.device.rpc('korvel_due_weekly_reports')).data ?? []).toEqual([]);

  // Two devices at once, by hand.
  const sends = await Promise.all(
    [own, other].map((till) => till.weeklyReportEmailService.sendNow(branch, settings)),
  );
  expect(sends.sort()).toEqual([false, true]);
  const mails = await cloud.mails();
  expect(mails).toHaveLength(1);
  expect(mails[0]).toMatchObject({
    to: settings.recipientEmail,
    subject: expect.stringContaining('Korvel weekly'),
  });
  expect(mails[0]?.text).toContain('PHP 0.00');

  await own.weeklyReportEmailService.saveSettings(branch, { ...settings, hour: 1 });
  const day = new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10);
  const place = { p_business_id: businessId, p_branch_id: branchId, p_period_end: day };
  expect((await shop.device.rpc('korvel_claim_weekly_report', place)).data).toBe(false);
  expect((await own.weeklyReportEmailService.lastSend(branch)).sentAt).toBeTruthy();

  const manager = await hire(cloud, shop, 'branch_sales_manager');
  expect((await manager.device.rpc('korvel_claim_weekly_report', place)).error).toBeTruthy();
  expect(await due()).toEqual([]);

  // Somebody without a confirmed address of their own mails nobody, and nobody mails everybody.
  const ask = async (p_email: string) => {
    const mail = { p_business_id: businessId, p_branch_id: branchId, p_email };
    return (await shop.device.rpc('korvel_refuse_report_mail', mail).throwOnError()).data;
  };
  const answers = await Promise.all(Array.from({ length: 51 }, (_, index) => ask(`${index}@example.com`)));
  expect(answers.filter((answer) => answer !== null)).toEqual([expect.stringContaining('Too many reports')]);
  await cloud.sql('update auth.users set email_confirmed_at = null');
  expect(await ask('anybody@example.com')).toMatch('Confirm your own email address first');
  await end();
});

test('the subject of a mail is letters that every mail program reads', () => {
  const { mailOf } = require('./weeklyReportEmailService') as typeof import('./weeklyReportEmailService');
  const mail = mailOf('nena@tindahan.example', { subject: 'Linggo · ₱', html: '<p>Ñ</p>' });
  // biome-ignore lint/suspicious/noControlCharactersInRegex: those are what it may hold.
  expect(mail).toMatch(/^[\x00-\x7f]+$/);
  const subject = /Subject: =\?UTF-8\?B\?(.+)\?=/.exec(mail)?.[1] ?? '';
  expect(Buffer.from(subject, 'base64').toString()).toBe('Linggo · ₱');
});
