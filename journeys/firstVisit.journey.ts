/*
 * Opens the app for the first time while the cloud's code file is refused, and checks what was
 * shown and what was loaded. The business is set up without that file and has to go up to the
 * cloud once the line lets it through. Texts are collected in the page from its start, and file
 * names are read from the browser's own record of requests.
 */
import assert from 'node:assert/strict';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { cloudSwitches } from './steps/cloudSwitches';
import { readScreen } from './steps/openScreen';
import { refuseFiles } from './steps/refuseFiles';
import { phone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'A first visit over a bad line brings one screen in one language, and does without the rest';

/**
 * Takes the screens from the route files, so a new one is covered without a change here:
 * dashboard.tsx becomes dashboard. The layout and the index are not screens of their own.
 */
const screens = readdirSync(join(__dirname, '../apps/korvel/routes/korvel'))
  .map((file) => file.replace('.tsx', ''))
  .filter((name) => !['_layout', 'index'].includes(name));

export async function run({ browser, baseUrl, cloud }: StoryContext): Promise<void> {
  const context = await browser.newContext({ ...phone, serviceWorkers: 'block' });
  const line = await refuseFiles(context, /\/supabase-\w+\.js/);
  // Whatever the page ever says, from its first frame on.
  await context.addInitScript(`
    const said = (globalThis.said = new Set());
    (function listen() {
      said.add(document.body?.innerText);
      requestAnimationFrame(listen);
    })();
  `);
  // Made after the refusal and the script are in place, since both must be at work when the first
  // document loads.
  const page = await context.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await page.getByText('Anong negosyo mo?').waitFor();
  // Passed as text because said is a global of the page. It holds each different text that was
  // seen, so even a brief flash of English is found.
  const said = await page.evaluate('[...said].join()');
  assert.doesNotMatch(String(said), /What do you run\?/, 'Nobody who reads Filipino sees English first.');

  await setUpBusiness(page, {
    edition: 'Pondro',
    owner: 'Ana Cruz',
    name: 'Kape ni Ana',
    language: 'Filipino',
  });
  await page.reload();
  assert.match(await readScreen(page), /Kape ni Ana/);
  // The record starts afresh with each document, so after the reload it lists what the dashboard
  // alone has fetched.
  const files = await page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  const opened = screens.filter((screen) => files.some((file) => file.match(`/${screen}-[^/]*\\.js`)));
  assert.deepEqual(opened, ['dashboard'], 'No screen is loaded before somebody opens it.');

  // A refusal has to be seen before the line turns good; otherwise the file might simply load at
  // the first try and the retry would go untested.
  await until('the page asks for the code of the cloud', async () => line.refused > 0);
  line.isGood = true;
  const { sql } = cloudSwitches(cloud);
  await until(
    'the business goes up once the code for it has come',
    async () => (await sql('select id from korvel_businesses')).length === 1,
    30_000,
  );
  await context.close();
}
