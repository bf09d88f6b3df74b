// node assets/render.mjs <folder> <pixels>: draws every SVG of a folder as a square PNG beside it.
//   node assets/render.mjs assets/logos 512
//   node assets/render.mjs assets/korvel/menu-icons-v2 384
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { findBrowser } from '../scripts/lib/machine.mjs';

const [folder = 'assets/logos', size = '512'] = process.argv.slice(2);
const side = Number(size);
const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage({ viewport: { width: side, height: side } });
for (const name of readdirSync(folder).filter((file) => file.endsWith('.svg'))) {
  await page.setContent(
    `<style>*{margin:0}svg{display:block;width:100vw;height:100vh}</style>${readFileSync(join(folder, name), 'utf8')}`,
  );
  await page.screenshot({ path: join(folder, name.replace('.svg', '.png')), omitBackground: true });
}
await browser.close();
