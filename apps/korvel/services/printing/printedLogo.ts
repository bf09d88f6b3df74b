import type { PaperWidth } from '@/apps/korvel/offline/printing/receiptTemplate';
import { performanceCacheRegistry } from '@/apps/korvel/services/shell/performanceCacheRegistry';
import { imageSize, pngBytes } from '@/platform/paper/images';
import { cacheDirectory, readBytes, writeBytes } from '@/platform/storage/files';
import { fnv1a } from '@/platform/values/fnv1a';
import { withinTime } from '@/platform/values/withinTime';
import { centredPicture } from './thermal/escPos';
import { asBlackDots, greyPictureOf } from './thermal/greyPicture';

const WIDTHS: Readonly<Record<PaperWidth, number>> = { '58mm': 280, '80mm': 420 };
/** A receipt is read from its first line on: a tall logo gets narrower. */
const TALLEST = 0.6;
/** No customer waits for a logo from the network. It is on the next receipt. */
const PATIENCE_MS = 2500;

async function draw(logoUrl: string, paper: PaperWidth): Promise<Uint8Array> {
  const size = await imageSize(logoUrl);
  const most = WIDTHS[paper];
  const width = Math.round(Math.min(most, (most * TALLEST * size.width) / Math.max(1, size.height)));
  const picture = greyPictureOf(await pngBytes(logoUrl, width));
  return centredPicture(picture.width, picture.height, asBlackDots(picture));
}

const nameOf = (logoUrl: string, paper: PaperWidth) =>
  `logo-${fnv1a(logoUrl)}-${logoUrl.length}-${paper}.escpos`;

/** Kept as it is printed, so that it needs no network the next day. */
async function find(logoUrl: string, paper: PaperWidth): Promise<Uint8Array> {
  const file = `${await cacheDirectory()}${nameOf(logoUrl, paper)}`;
  const kept = await readBytes(file).catch(() => undefined);
  if (kept) return kept;
  const drawn = await draw(logoUrl, paper);
  await writeBytes(file, drawn).catch(() => undefined);
  return drawn;
}

const found = new Map<string, Promise<Uint8Array>>();
performanceCacheRegistry.register('printed-logos', () => found.clear());

/** The shop's logo for the top of a receipt; null where there is none to print. Never fails. */
export async function printedLogo(
  logoUrl: string | undefined,
  paper: PaperWidth,
): Promise<Uint8Array | null> {
  if (!logoUrl) return null;
  const name = nameOf(logoUrl, paper);
  const search = found.get(name) ?? find(logoUrl, paper);
  found.set(name, search);
  search.catch(() => found.delete(name));
  return withinTime(search, PATIENCE_MS, '').catch(() => null);
}
