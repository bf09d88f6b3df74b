import assert from 'node:assert/strict';
import { cloudSwitches } from './steps/cloudSwitches';
import { readScreen } from './steps/openScreen';
import { englishPhone } from './steps/screens';
import { signInAsOwner } from './steps/signIn';
import { signUpElsewhere } from './steps/signUpElsewhere';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'An owner who came by Google chooses a password on her second device, and keeps it to herself';

const email = 'gina@gmail.example';
const password = 'suka&toyo-8';

export async function run({ browser, baseUrl, cloud }: StoryContext): Promise<void> {
  const { mails, sql } = cloudSwitches(cloud);
  const counter = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const page = await counter.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await page.getByLabel('Choose Korvel').click();
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('textbox').nth(0).fill('Gina Reyes');
  await page.getByRole('textbox').nth(1).fill('Tindahan ni Gina');
  await page.getByRole('radio', { name: 'With an email and password' }).click();
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('button', { name: 'Continue with Google instead' }).click();
  await page.getByLabel('Google account').fill(email);
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.waitForURL('**/korvel/dashboard');
  const businesses = await sql('select business_name from korvel_businesses');
  assert.deepEqual(businesses, [{ business_name: 'Tindahan ni Gina' }]);

  const home = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const hand = await home.newPage();
  await hand.goto(`${baseUrl}/korvel/login`);
  await hand.getByRole('textbox', { name: 'Email' }).fill(email);
  await hand.getByText('Forgot password?').click();
  await hand.getByRole('button', { name: 'Send reset code' }).click();
  const mail = await until('the code is in the mail', async () =>
    (await mails()).find(({ to }) => to === email),
  );
  const code = hand.getByLabel('Reset code');
  await code.fill(mail.code === '111111' ? '222222' : '111111');
  for (const label of ['New password', 'Confirm new password']) {
    await hand.getByLabel(label, { exact: true }).fill(password);
  }
  const reset = hand.getByRole('button', { name: 'Reset password' });
  await reset.click();
  await hand.getByText(/^That code is invalid or has expired\./).waitFor();
  await code.fill(mail.code ?? '');
  await reset.click();
  await hand.getByText(`Your password has been reset. Log in with ${email} and your new password.`).waitFor();
  await hand.getByRole('button', { name: 'Back to Login' }).click();
  await hand.waitForURL('**/korvel/login?**');
  await signInAsOwner(hand, { email, password });

  // Her account at Google opens the shop as before.
  const tablet = await (await browser.newContext({ ...englishPhone, serviceWorkers: 'block' })).newPage();
  await tablet.goto(`${baseUrl}/korvel/login`);
  await tablet.getByRole('button', { name: 'Continue with Google' }).click();
  await tablet.getByLabel('Google account').fill(email);
  await tablet.getByRole('button', { name: 'Continue' }).click();
  await tablet.waitForURL('**/korvel/dashboard');
  assert.match(await readScreen(tablet), /Tindahan ni Gina/);

  // Any page can put its own tokens into a link to the app.
  const stranger = { email: 'stranger@example.com', password: 'kahit-ano-1' };
  await hand.goto(`${baseUrl}/korvel/auth-callback#${await signUpElsewhere(cloud, stranger)}`);
  await hand.getByText('Switch account on this device?').waitFor();
  await hand.getByRole('button', { name: 'Cancel' }).click();
  await hand.waitForURL('**/korvel/dashboard');
  assert.match(await readScreen(hand), /Tindahan ni Gina/);
}
