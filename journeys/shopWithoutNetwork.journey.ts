import assert from 'node:assert/strict';
import { appKept } from './steps/appKept';
import { cloudSwitches } from './steps/cloudSwitches';
import { openMenu } from './steps/openMenu';
import { phone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import type { StoryContext } from './story';

export const name =
  'An owner without a network opens her café in Filipino, and finds it again after a restart';

export async function run({ openOwnBrowser, baseUrl, cloud }: StoryContext): Promise<void> {
  await cloudSwitches(cloud).set({ offline: true });
  const firstDay = await openOwnBrowser(phone);
  const page = await firstDay.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await appKept(page);
  await firstDay.setOffline(true);
  await setUpBusiness(page, {
    edition: 'Pondro',
    owner: 'Ana Cruz',
    name: 'Kape ni Ana',
    language: 'Filipino',
  });
  const menu = await openMenu(page);
  assert(menu.includes('Mga order at mesa'), `No café's menu in Filipino: ${menu}`);
  await firstDay.close();

  const nextDay = await openOwnBrowser({ ...phone, offline: true });
  const again = await nextDay.newPage();
  await again.goto(baseUrl);
  await again.waitForURL('**/korvel/dashboard');
  assert.deepEqual(await openMenu(again), menu);
  await again.getByText('Kape ni Ana').last().waitFor();
  assert.equal(await again.title(), 'Pondro');
}
