import assert from 'node:assert/strict';
import { press } from './steps/pandesal';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import type { StoryContext } from './story';

export const name =
  'A waiter’s phone comes in by the owner’s code, serves a table in four taps a round, and is out once the owner has removed it';

export async function run({ browser, baseUrl }: StoryContext): Promise<void> {
  const openDevice = async () => {
    const device = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
    await device.grantPermissions(['clipboard-read', 'clipboard-write']);
    return device.newPage();
  };
  const [owner, waiter] = [await openDevice(), await openDevice()];
  await owner.goto(`${baseUrl}/korvel/onboarding`);
  const account = { email: 'ana@kape.example', password: 'kapeniana1' };
  await setUpBusiness(owner, { edition: 'Quimba', owner: 'Ana Cruz', name: 'Kape ni Ana', account });
  await owner.goto(`${baseUrl}/korvel/pos`);
  await press(owner, 'Add your first dish');
  await owner.getByRole('textbox', { name: /name/i }).first().fill('Lomi');
  await owner.getByRole('textbox', { name: /price/i }).first().fill('100');
  await press(owner, /^Save/);
  await owner.getByText('Lomi').first().waitFor();

  await owner.goto(`${baseUrl}/korvel/pos-terminals`);
  await press(owner, 'Connect a device');
  await owner.getByRole('radio', { name: /^Add another POS/ }).click();
  await press(owner, 'Create connection QR');
  await press(owner, 'Copy link');
  await owner.getByText('✓ Copied').waitFor();
  const link = await owner.evaluate(() => navigator.clipboard.readText());

  await waiter.goto(`${baseUrl}/korvel/login`);
  await waiter.getByText('Connect this device by QR').click();
  await waiter.getByLabel('Paste connection link').fill(link);
  await press(waiter, 'Open secure connection');
  await waiter.getByText('Waiting for owner approval').waitFor();
  // Loaded anew in the middle, it is still the same phone.
  await waiter.reload();
  const shown = await owner.getByText(/^The other device has to show \d\d/).textContent();
  await waiter.getByText(shown?.match(/\d\d/)?.[0] ?? '', { exact: true }).waitFor();
  await press(owner, 'Approve this device');
  await waiter.getByText('Lomi').first().waitFor();
  assert.match(waiter.url(), /deviceRole=order_taker/);
  // The link has done its work: opened again, it would say that it waits for another phone.
  await waiter.goBack();
  await waiter.getByText('Lomi').first().waitFor();
  await press(owner, 'Done');

  const dish = 'Add Lomi to cart';
  for (const tap of [dish, 'Send to kitchen', 'Table 4', 'Send to kitchen']) await press(waiter, tap);
  // Back at the tables: the next round takes four taps.
  for (const tap of [/^Table 4, ₱100/, 'Add more', dish, 'Send to kitchen']) await press(waiter, tap);
  await waiter.getByRole('button', { name: /^Table 4, ₱200/ }).waitFor();
  // A second party at the table: the app asks whose bill it is, and leads back to the tables as well.
  for (const tap of ['New Order', dish, 'Send to kitchen', /^Table 4/, 'Send to kitchen', 'Add to it'])
    await press(waiter, tap);
  await waiter.getByRole('button', { name: /^Table 4, ₱300/ }).waitFor();

  await owner.getByText('Order taker').waitFor();
  await owner.getByRole('button', { name: 'Disconnect' }).first().click();
  await owner.getByText(/^Disconnect Chrome · Linux · \w{4} · Order taker\?$/).waitFor();
  await press(owner, 'Disconnect');
  await waiter.waitForURL('**/korvel/login');
}
