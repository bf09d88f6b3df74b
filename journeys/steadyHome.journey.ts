import assert from 'node:assert/strict';
import { bake, sell } from './steps/pandesal';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import type { StoryContext } from './story';

export const name = "Home's tiles stay where they appear on a small phone, and its cards can be read";
export const cloud = false;

/** Notes each place at which the tile of the bills is drawn. */
const notePlaces = `
  globalThis.places = new Set();
  const look = () => {
    for (const element of document.querySelectorAll('a, button, [role=button]')) {
      if (element.textContent.trim() === 'Bills') places.add(Math.round(element.getBoundingClientRect().top));
    }
    requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
`;

export async function run({ browser, baseUrl }: StoryContext): Promise<void> {
  const phone = await browser.newContext({ ...englishPhone, viewport: { width: 360, height: 740 } });
  const page = await phone.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Korvel', owner: 'Ana Cruz', name: 'Tindahan ni Ana' });
  await bake(page, baseUrl, 3);
  await sell(page, 3);

  await phone.addInitScript(notePlaces);
  for (const start of ['first', 'second']) {
    await page.goto(`${baseUrl}/korvel/dashboard`);
    // The last to come: nothing is left on the shelf, and the cash has to be handed over.
    await page.getByText('Out of Stock').waitFor();
    const handOver = page.getByText('1 unremitted transaction');
    await handOver.waitFor();
    assert.equal(await page.evaluate('places.size'), 1, `The tiles moved at the ${start} start.`);
    const isSeen = await handOver.evaluate((text) => {
      const { left, top, width, height } = text.getBoundingClientRect();
      return text.contains(document.elementFromPoint(left + width / 2, top + height - 2));
    });
    assert(isSeen, 'Another card lies on the cash in the drawer.');
  }
}
