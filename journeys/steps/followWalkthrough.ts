import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';

const HINT_MS = 30_000;
const STEP_MS = 15_000;
const PAUSE_MS = 2500;

/**
 * Does what the walkthrough says, and nothing else: taps what is lit, and types what stands between quotation marks. `onStep` hears
 * each step before it is done.
 */
export async function followWalkthrough(
  page: Page,
  end: string,
  onStep: (title: string) => Promise<unknown> | undefined = () => undefined,
): Promise<void> {
  const lit = page.getByTestId('lit-control').last();
  const card = page.getByRole('status').filter({ hasText: 'Itigil muna' }).last();
  const isOver = page.getByText(end);
  let isFirstField = true;
  for (let before = ''; ; ) {
    await lit.or(isOver).first().waitFor({ timeout: HINT_MS });
    if (await isOver.isVisible()) return;
    const said = (await card.textContent()) ?? '';
    if (said !== before) await onStep(said);
    before = said;
    const box = await lit.boundingBox({ timeout: HINT_MS });
    if (!box) continue;
    const bill = /Pindutin ang (\+\d+)/.exec(said)?.[1];
    if (bill) await page.getByText(bill, { exact: true }).tap();
    else await page.touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2);
    const typed = said.includes('I-type dito') && (/“(.+?)”/.exec(said)?.[1] ?? 'Gupit');
    if (typed && isFirstField) {
      // A slow hand looks for the next letter, and the light goes on meanwhile.
      await page.keyboard.type(typed.slice(0, 2));
      await page.waitForTimeout(PAUSE_MS);
      await page.keyboard.type(typed.slice(2));
      const entered = await page.evaluate(() => (document.activeElement as HTMLInputElement).value);
      assert.equal(entered, typed);
      isFirstField = false;
    } else if (typed) await page.keyboard.type(typed);
    await page
      .waitForFunction(
        ([text]) =>
          ![...document.querySelectorAll('[role="status"]')].some((each) => each.textContent === text),
        [said],
        { timeout: STEP_MS },
      )
      .catch(() => undefined);
  }
}
