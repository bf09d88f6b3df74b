// node assets/logos/render.mjs: draws every SVG of this folder as a PNG of 512 pixels beside it.
import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { findBrowser } from '../../scripts/lib/machine.mjs';

const folder = fileURLToPath(new URL('.', import.meta.url));
const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage({ viewport: { width: 512, height: 512 } });
for (const name of readdirSync(folder).filter((file) => file.endsWith('.svg'))) {
  await page.setContent(`<style>*{margin:0}svg{display:block}</style>${readFileSync(folder + name, 'utf8')}`);
  await page.screenshot({ path: folder + name.replace('.svg', '.png'), omitBackground: true });
}
await browser.close();
