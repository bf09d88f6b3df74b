import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import { look } from './look';

/** The first lesson fills a practice shop with a week of sales. */
const HINT_MS = 60_000;
/** So long, a tap may take to show what it did; after that it is done once more, as people do. */
const STEP_MS = 8000;
const MOST_TRIES = 3;
/** A slow hand looks for the next letter, and the light goes on meanwhile. */
const PAUSE_MS = 2500;
/** Shorter than it takes to see what has come: a tap where the last one was counts as its second half. */
const SEEN_MS = 400;
const REACH = 30;

export interface Following {
  /** Hears each step before it is done. */
  onStep?: (title: string) => Promise<unknown> | undefined;
  isSlowTypist?: boolean;
}

/** The page scrolls to what is lit. */
function isInSight(): boolean {
  const box = [...document.querySelectorAll('[data-testid=lit-control]')].at(-1)?.getBoundingClientRect();
  if (!box) return false;
  const [x, y] = [box.left + box.width / 2, box.top + box.height / 2];
  return x > 0 && x < window.innerWidth && y > 0 && y < window.innerHeight;
}

const placeIn = /^(\d+) sa (\d+)/;

/**
 * Does what the walkthrough says, and nothing else: taps what is lit, types what stands between quotation marks, and reads on where
 * there is only something to read. Each step has to come: what a lesson names and a page doesn't have would be passed over.
 */
export async function followWalkthrough(
  page: Page,
  end: string,
  { onStep = () => undefined, isSlowTypist = false }: Following = {},
): Promise<void> {
  const lit = page.getByTestId('lit-control').last();
  const card = page.getByRole('status').filter({ hasText: 'Itigil muna' }).last();
  const isOver = page.getByText(end);
  const came = new Set<number>();
  let isFirstField = isSlowTypist;
  let last = { x: 0, y: 0 };
  let of = 0;
  let tries = 0;
  for (let before = ''; ; ) {
    await lit
      .or(isOver)
      .first()
      .waitFor({ timeout: HINT_MS })
      .catch(() => assert.fail(`nothing is lit after “${before}”`));
    if (await isOver.isVisible()) break;
    const said = (await card.textContent()) ?? '';
    tries = said === before ? tries + 1 : 1;
    assert.ok(tries <= MOST_TRIES, `nothing follows “${said}”`);
    if (tries === 1) await onStep(said);
    before = said;
    const [, at, count] = placeIn.exec(said) ?? [];
    came.add(Number(at));
    of = Number(count);
    await page.waitForFunction(isInSight, undefined, { timeout: STEP_MS }).catch(() => undefined);
    const box = await lit.boundingBox({ timeout: HINT_MS });
    if (!box) continue;
    const next = card.getByRole('button', { name: 'Susunod' });
    const isToRead = await next.isVisible();
    const bill = /Pindutin ang (\+\d+)/.exec(said)?.[1];
    const place = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
    if (Math.hypot(place.x - last.x, place.y - last.y) < REACH) await page.waitForTimeout(SEEN_MS);
    last = place;
    if (isToRead) await next.tap();
    else if (bill) await page.getByText(bill, { exact: true }).tap();
    else await page.touchscreen.tap(place.x, place.y);
    const typed = said.includes('I-type dito') && (/“(.+?)”/.exec(said)?.[1] ?? 'Gupit');
    if (typed && isFirstField) {
      await page.keyboard.type(typed.slice(0, 2));
      await page.waitForTimeout(PAUSE_MS);
      await page.keyboard.type(typed.slice(2));
      const entered = await page.evaluate(() => (document.activeElement as HTMLInputElement).value);
      assert.equal(entered, typed);
      isFirstField = false;
    } else if (typed) {
      await page.keyboard.type(typed);
      await page.evaluate(() => (document.activeElement as HTMLElement | null)?.blur());
    }
    await page
      .waitForFunction(
        ([text]) =>
          ![...document.querySelectorAll('[role="status"]')].some((each) => each.textContent === text),
        [said],
        { timeout: STEP_MS },
      )
      .catch(() => undefined);
  }
  assert.ok(of > 0, 'it was at its end before its first step');
  const missing = Array.from({ length: of }, (_, index) => index + 1).filter((step) => !came.has(step));
  assert.deepEqual(missing, [], `of ${of} steps, these never came`);
}

/**
 * Leaves the practice shop by the card at the end. It may just be coming to the top again, and is pressed once more then. A lesson may
 * end on Home, so that only the name of the own shop tells that somebody is back there.
 */
export async function goToOwnShop(page: Page, name: string): Promise<void> {
  const ownName = page.getByText(name).first();
  for (let tries = 0; tries < MOST_TRIES && !(await ownName.isVisible()); tries += 1) {
    await look(page);
    await page
      .getByRole('button', { name: 'Pumunta sa tindahan ko' })
      .last()
      .tap({ timeout: STEP_MS })
      .catch(() => undefined);
    await ownName.waitFor({ timeout: STEP_MS }).catch(() => undefined);
  }
  assert.ok(await ownName.isVisible(), 'the way to the own shop leads nowhere');
}
