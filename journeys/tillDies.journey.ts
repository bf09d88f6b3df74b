import assert from 'node:assert/strict';
import { cloudSwitches } from './steps/cloudSwitches';
import { addPandesal, bake, pay, press, seesOn, tileOf } from './steps/pandesal';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'A till dies while it takes money: the tab beside it has the cart or the sale, and never both';

export async function run({ openOwnBrowser, baseUrl, cloud }: StoryContext): Promise<void> {
  const till = await openOwnBrowser(englishPhone);
  const page = await till.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Korvel', owner: 'Ana Cruz', name: 'Tindahan ni Ana' });
  await bake(page, baseUrl, 40);
  await addPandesal(page, 1);
  const beside = await till.newPage();
  await beside.goto(`${baseUrl}/korvel/pos`);
  await tileOf(beside).waitFor();

  // Loaded anew it has its customer back, and the tab beside it has nobody's.
  await page.bringToFront();
  // A burst of taps is one write, a moment later.
  await page.waitForTimeout(1000);
  await page.reload();
  await page.getByRole('button', { name: 'Cart (1)' }).waitFor();
  assert.equal(await beside.getByRole('button', { name: 'Cart (0)' }).isVisible(), true);
  await press(page, 'Charge ₱4.00');
  const cdp = await till.newCDPSession(page);
  await page.getByRole('button', { name: 'Complete Sale' }).evaluate((button: HTMLElement) => button.click());
  // By now the sale is being stored, on most machines.
  await page.waitForTimeout(40);
  void cdp.send('Page.crash').catch(() => undefined);

  await beside.bringToFront();
  const { sql } = cloudSwitches(cloud);
  await until(
    'the cart or its sale has outlived the till',
    async () => {
      if (await beside.getByRole('button', { name: 'Cart (1)' }).isVisible()) await pay(beside);
      return (await sql('select from korvel_transactions')).length > 0;
    },
    30_000,
  );
  await beside.goto(`${baseUrl}/korvel/pos`);
  await seesOn(beside, 39, '₱4.00');
  // The stock goes to the cloud on its own, a moment after the sale or before it.
  await until('the cloud has the stock as well', async () => {
    const [item] = await sql<{ stock: number }>('select current_stock::int as stock from korvel_inventory');
    return item?.stock === 39;
  });
  assert.deepEqual(await sql('select sum(total)::int as sold from korvel_transactions'), [{ sold: 4 }]);
}
