import { createHash } from 'node:crypto';
import { withoutForeignScripts } from './print.web';
import { FITS_COPIES, PRINTS_ITSELF, pageSizeOf } from './printPage';

test('a printed page runs the one script of ours, and none that somebody has typed into it', async () => {
  const page = await withoutForeignScripts(`<html><head><title>x</title></head>${PRINTS_ITSELF}</html>`);
  const hash = createHash('sha256').update(FITS_COPIES).digest('base64');
  expect(page).toBe(
    `<html><head><meta http-equiv="Content-Security-Policy" content="script-src 'sha256-${hash}'"><title>x</title></head></html>`,
  );
  expect(await withoutForeignScripts('<p>bare')).toMatch(/^<meta http-equiv="Content-Security-Policy"/);
});

test.each([
  ['@page { size: A4 landscape; margin: 1mm }', { width: 842, height: 595 }],
  ['@page{margin:0;size:58mm 44mm}', { width: 164, height: 125 }],
  ['', { width: 595, height: 842 }],
])('%j is paper of that size', (css, size) => {
  expect(pageSizeOf(`<style>${css}</style>`)).toEqual(size);
});
