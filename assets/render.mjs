// node assets/render.mjs <folder> <pixels>: draws every SVG of a folder as a square PNG beside it.
//   node assets/render.mjs assets/logos 512
//   node assets/render.mjs assets/korvel/menu-icons-v2 384
// With a third folder the pictures go there, without rounded corners: phones cut the icons of their home screens.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { findBrowser } from '../scripts/lib/machine.mjs';
import { palettePng } from './palettePng.mjs';

const [folder = 'assets/logos', size = '512', homeScreen] = process.argv.slice(2);
const side = Number(size);

/** Runs in the browser. */
async function draw({ svg, side }) {
  const image = new Image(side, side);
  image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  await image.decode();
  const canvas = new OffscreenCanvas(side, side).getContext('2d');
  canvas.drawImage(image, 0, 0, side, side);
  return Array.from(canvas.getImageData(0, 0, side, side).data);
}

const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage();
for (const name of readdirSync(folder).filter((file) => file.endsWith('.svg'))) {
  const drawing = readFileSync(join(folder, name), 'utf8');
  const svg = homeScreen ? drawing.replace(/(<clipPath.*) rx="\d+"/, '$1') : drawing;
  const pixels = Buffer.from(await page.evaluate(draw, { svg, side }));
  writeFileSync(join(homeScreen ?? folder, name.replace('.svg', '.png')), palettePng(pixels, side));
}
await browser.close();
