import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import { addPandesal, backToTill, bake, openFromTill, pay, sell, tileOf } from './steps/pandesal';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import type { StoryContext } from './story';

export const name = 'Two tabs stay open for weeks, and each morning the till is at the new day';
export const cloud = false;

const DAY_MS = 24 * 60 * 60 * 1000;

/** The cashbox is open: what lies in the drawer, and what today has brought in. */
const showsCash = (page: Page, drawer: string, today: string) =>
  page
    .locator('body')
    .filter({ hasText: new RegExp(`Expected Cash\\s*${drawer}.*Total Revenue\\s*${today}`, 's') })
    .waitFor();

export async function run({ browser, baseUrl }: StoryContext): Promise<void> {
  // Somebody has set the device up abroad: its own midnight is not the shop's.
  const device = await browser.newContext({ ...englishPhone, timezoneId: 'UTC' });
  await device.clock.install({ time: new Date('2026-12-24T21:00:00+08:00') });
  const page = await device.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Korvel', owner: 'Ana Cruz', name: 'Tindahan ni Ana' });
  await bake(page, baseUrl, 40);
  await sell(page, 3);
  await openFromTill(page, 'Cashbox');
  await showsCash(page, '₱12.00', '₱12.00');

  const other = await device.newPage();
  await other.goto(`${baseUrl}/korvel/pos`);
  await tileOf(other).waitFor();
  await addPandesal(other, 2);
  await device.clock.fastForward('08:00:00');
  await showsCash(page, '₱12.00', '₱0.00');

  // A look at the stock, while the customer waits.
  const go = (place: string) =>
    other.getByText(place, { exact: true }).filter({ visible: true }).last().click();
  await go('Inventory');
  await other.waitForURL('**/korvel/inventory**');
  await go('POS');
  await other.getByText('Cart (2)').waitFor();
  await pay(other);
  await showsCash(page, '₱20.00', '₱8.00');

  for (let days = 0; days < 33; days += 3) {
    await device.clock.fastForward(3 * DAY_MS);
    await page.waitForTimeout(300);
  }
  await showsCash(page, '₱20.00', '₱0.00');
  await backToTill(page);
  await addPandesal(page, 1);
  await pay(page);
  assert.match(await page.getByText(/^RCP-/).innerText(), /^RCP-20270127-\w{6}-0001$/);
}
