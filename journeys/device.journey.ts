/*
 * Runs the device functions for files and images in a real browser page and compares the results
 * in Node. One part writes, lists, removes and shares files, and follows the shared one to its
 * download; the other shrinks a drawn picture.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import type { Device } from './storagePage/device';
import { openStoragePage } from './storagePage/openStoragePage';
import type { StoryContext } from './story';

export const name = 'A browser keeps exported files and shrinks photos as a phone does';
export const cloud = false;

declare const device: Device;

export async function run({ browser }: Pick<StoryContext, 'browser'>): Promise<void> {
  const served = await openStoragePage();
  const page = await browser.newPage();
  await page.goto(served.url);

  // Listens before the page is told to share, and is not awaited here: the download starts during
  // evaluate and would be missed by a later listener.
  const download = page.waitForEvent('download');
  const kept = await page.evaluate(async () => {
    const { files, shareFile } = device;
    const folder = await files.cacheDirectory();
    await files.writeText(`${folder}sales today.csv`, 'Item,₱\nPiña,25\n');
    await files.writeBytes(`${folder}old.pdf`, new Uint8Array([1, 2, 3]));
    // Read before the file is removed; three bytes were written, so the size is 3. The list taken
    // afterwards must hold the other file alone.
    const facts = await files.info(`${folder}old.pdf`);
    await files.remove(`${folder}old.pdf`);
    return {
      facts,
      list: await files.list(folder),
      text: await files.readText(`${folder}sales today.csv`),
      shared: await shareFile({ uri: `${folder}sales today.csv`, mimeType: 'text/csv' }),
    };
  });
  assert.deepEqual(kept, {
    facts: { exists: true, size: 3 },
    list: ['file:///cache/sales today.csv'],
    text: 'Item,₱\nPiña,25\n',
    shared: 'saved',
  });
  const saved = await download;
  assert.equal(saved.suggestedFilename(), 'sales today.csv');
  // The peso sign and the ñ take more than one byte in UTF-8, so a wrong encoding on the way would
  // show here.
  assert.equal(readFileSync(await saved.path(), 'utf8'), 'Item,₱\nPiña,25\n');

  const photo = await page.evaluate(async () => {
    const canvas = document.createElement('canvas');
    canvas.width = 1000;
    canvas.height = 2000;
    // Only the height is given, so the width has to follow the proportions: 1000 × 512 / 2000 is
    // 256.
    const made = await device.images.transformImage(canvas.toDataURL(), {
      resize: { height: 512 },
      format: 'jpeg',
      quality: 0.8,
    });
    const { width, height } = await device.images.imageSize(made.uri);
    // The first 23 characters are exactly the "data:image/jpeg;base64," that is expected below,
    // which also shows that the format was changed from the canvas's PNG.
    return { width, height, address: made.uri.slice(0, 23) };
  });
  // An address that is the picture itself is still good after the page has closed.
  assert.deepEqual(photo, { width: 256, height: 512, address: 'data:image/jpeg;base64,' });
  served.close();
}
