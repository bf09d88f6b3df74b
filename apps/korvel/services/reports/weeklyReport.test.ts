/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { cashSale } from '@/apps/korvel/testing/cashSale';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';
import { businessDateIn } from '@/platform/values/businessDate';
import { reportMail } from '@/supabase/functions/_shared/reportMail';

const load = () => ({
  ...(require('./weeklyReportEmailService') as typeof import('./weeklyReportEmailService')),
  ...(require('./weeklyReportMail') as typeof import('./weeklyReportMail')),
  ...(require('@/apps/korvel/services/catalog/goodsWrites') as typeof import('@/apps/korvel/services/catalog/goodsWrites')),
  ...(require('@/apps/korvel/services/customers/customerService') as typeof import('@/apps/korvel/services/customers/customerService')),
  ...(require('@/apps/korvel/services/inventory/stockCommands') as typeof import('@/apps/korvel/services/inventory/stockCommands')),
  ...(require('@/apps/korvel/services/purchasing/supplierBills') as typeof import('@/apps/korvel/services/purchasing/supplierBills')),
  ...(require('@/apps/korvel/services/sales/settlement') as typeof import('@/apps/korvel/services/sales/settlement')),
  ...(require('@/apps/korvel/services/sales/takeBack') as typeof import('@/apps/korvel/services/sales/takeBack')),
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

test('the cloud tells of a week what the device of its owner would', async () => {
  const { session, shop, openTill, end } = await openTestBusiness({ load });
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  const { own } = await openTill();
  await own.enterWorkplace(session);
  for (const [name, quantityDelta] of Object.entries({ Rice: 80, Soap: 3, Suka: -1 })) {
    const goods = { ...branch, name, categoryId: '', unit: 'pcs', sellingPrice: 20 };
    const { id: productId } = await own.createProduct(goods);
    const change = { type: 'adjustment' as const, quantityDelta, reason: 'Counted' };
    await own.changeStock({ ...branch, productId }, change);
  }
  const luz = await own.customerService.createCustomer({ ...branch, customerName: 'Luz' });
  const sell = async (total: number) => {
    const to = { customerId: luz.id, customerName: 'Luz' };
    return (await own.settleLocal({ ...cashSale(session, total), ...to })).transaction;
  };
  const [, back, wrong] = [await sell(120.5), await sell(300), await sell(70), await sell(200)];
  const all = Object.fromEntries(back.items.map(({ id, qty }) => [id, qty]));
  await own.returnGoods(back, { quantities: all, reason: 'Wet', restock: false }, approvedBy('Nena'));
  await own.voidSale(wrong, 'Wrong', approvedBy('Nena'));
  for (const late of [30, 20, -5]) {
    const bill = { ...branch, supplierName: 'Dagupan', billNumber: `B${late}`, amount: 500 };
    const days = { billDate: businessDateIn(-40), dueDate: businessDateIn(-late) };
    const { id } = await own.supplierBills.create({ ...bill, ...days });
    if (late === 20) await own.supplierBills.cancel(branch, id, 'Came twice');
  }

  const [from, lastDay] = [businessDateIn(-6), businessDateIn(0)];
  const wordsOf = (html: string) => html.slice(0, html.lastIndexOf('<p ')).match(/(?<=>)[^<\n]+/g);
  const place = { p_business_id: businessId, p_branch_id: branchId, p_until: lastDay };
  const mails = async () => {
    const { data } = await shop.device.rpc('korvel_weekly_report', place).throwOnError();
    const { html } = await own.buildWeeklyReport(branch, { from, until: lastDay });
    return [reportMail({ ...data, note: '' }).html, html].map(wordsOf);
  };
  const isAlike = async () => new Set((await mails()).map(String)).size === 1;
  await until(isAlike, 60_000).catch(() => undefined);
  const [told, expected] = await mails();
  expect(told).toEqual(expected);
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
