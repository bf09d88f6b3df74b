import type { Page } from 'playwright-core';

const MS_A_KEY = 3;

/** Types like a barcode scanner: faster than anybody, into whatever has the focus, with Enter behind. */
export async function scan(page: Page, code: string): Promise<void> {
  const cdp = await page.context().newCDPSession(page);
  const start = Date.now() / 1000;
  const press = (key: string, text: string, index: number) =>
    cdp.send('Input.dispatchKeyEvent', {
      type: 'keyDown',
      key,
      text,
      windowsVirtualKeyCode: text.charCodeAt(0),
      timestamp: start + (index * MS_A_KEY) / 1000,
    });
  await Promise.all([
    ...[...code].map((key, index) => press(key, key, index)),
    press('Enter', '\r', code.length),
  ]);
  await cdp.detach();
}
