import type { Page } from 'playwright-core';
import { followWalkthrough, goToOwnShop } from './steps/followWalkthrough';
import { setUpBusiness } from './steps/setUpBusiness';
import type { StoryContext } from './story';

export const name = 'Whoever opens a lesson by its link taps what is lit, and comes to its end';
export const cloud = false;
/** Each by the name of its edition: shop, café, restaurant, hardware, gym, clinic, laundry, salon, farm supplies. */
export const parts = [
  'Korvel',
  'Pondro',
  'Quimba',
  'Dastro',
  'Vigmo',
  'Solvani',
  'Nubra',
  'Brelis',
  'Plenbo',
];

const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, locale: 'en-PH' };
/** More than one page of lessons has: all that hold a letter that each has are found. */
const MANY = 30;
const ofOneTrade = /^(cafe|resto|hardware|fitness|clinic|laundry)-/;
const shop = 'Kay Nena';
/** It has a story of its own. */
const FIRST_SALE = 'pos-first-sale';

async function lessonsOf(page: Page): Promise<string[]> {
  await page.getByRole('searchbox').fill('a');
  const rows = page.locator('[data-testid^=lesson-]');
  await rows.nth(MANY).waitFor();
  const ids = await rows.evaluateAll((all) => all.map((row) => row.getAttribute('data-testid') ?? ''));
  return ids.map((id) => id.replace('lesson-', '')).filter((id) => id !== FIRST_SALE);
}

/** Of the lessons that all trades have, each trade does its share, and its own ones. */
export async function run({ browser, baseUrl }: StoryContext, edition = ''): Promise<void> {
  const page = await (await browser.newContext(phone)).newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition, owner: 'Nena Cruz', name: shop, language: 'Filipino' });
  await page.goto(`${baseUrl}/korvel/learning-center?module=pos`);
  const ids = await lessonsOf(page);
  const shared = ids.filter((id) => !ofOneTrade.test(id)).sort();
  const isOurs = (id: string) =>
    ofOneTrade.test(id) || shared.indexOf(id) % parts.length === parts.indexOf(edition);
  for (const id of ids.filter(isOurs)) {
    await page.goto(`${baseUrl}/korvel/learning-center?tutorial=${id}`);
    await followWalkthrough(page, 'Nagawa mo!').catch((cause: Error) => {
      throw new Error(`${id}: ${cause.message}`, { cause });
    });
    await goToOwnShop(page, shop);
  }
}
