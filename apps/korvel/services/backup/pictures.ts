import { toLastingAddress } from '@/platform/cloud/lastingAddress';
import { documentDirectory, info, list, readBytes, writeBytes } from '@/platform/storage/files';
import {
  hashOf,
  isPictureName,
  type PicturePiece,
  type PiecePlace,
  packBytes,
  readPieceBytes,
} from './backupForm';

// Records name their large pictures, receipts and papers by address. A phone keeps each in a file that never changes; a browser
// keeps them in the records themselves.

const ADDRESS = /"(?:file:\/\/[^"]*|~\/Documents)\/pictures\/([\w-][\w.-]*)"/g;

const folder = async () => `${await documentDirectory()}pictures/`;

export const picturesIn = (lines: readonly string[]): string[] => [
  ...new Set(lines.flatMap((line) => [...line.matchAll(ADDRESS)].flatMap(([, name]) => name ?? []))),
];

/** The records as they name their pictures on this device. */
export async function withOwnAddresses(lines: readonly string[]): Promise<string[]> {
  const here = toLastingAddress(await folder());
  return lines.map((line) => line.replace(ADDRESS, (_, name: string) => JSON.stringify(here + name)));
}

/** Pictures that were read before: a shop has thousands, and they stay as they are. */
const known = new Map<string, PicturePiece>();

/** Puts pictures into a backup, as far as they are still there. */
export async function keepPictures(names: readonly string[]): Promise<PicturePiece[]> {
  if (names.length === 0) return [];
  const place = await folder();
  const present = new Set((await list(place)).map((uri) => decodeURIComponent(uri.split('/').at(-1) ?? '')));
  const kept: PicturePiece[] = [];
  for (const name of new Set(names)) {
    if (!present.has(name) || !isPictureName(name)) continue;
    let piece = known.get(name);
    if (!piece) {
      const bytes = await readBytes(place + name);
      piece = { name, hash: await hashOf(bytes), rows: 1, bytes: bytes.length };
      known.set(name, piece);
    }
    kept.push(piece);
  }
  return kept;
}

/** The pictures of a backup as pieces: the device has them already, and keeps no second copy. */
export function withPictures(place: PiecePlace, pictures: readonly PicturePiece[]): PiecePlace {
  const byHash = new Map(pictures.map((picture) => [picture.hash, picture]));
  const uriOf = async (hash: string) => (await folder()) + (byHash.get(hash)?.name ?? '');
  return {
    has: async (hash) => (byHash.has(hash) ? (await info(await uriOf(hash))).exists : place.has(hash)),
    put: place.put,
    get: async (hash) => (byHash.has(hash) ? packBytes(await readBytes(await uriOf(hash))) : place.get(hash)),
  };
}

export async function picturesMissing(pictures: readonly PicturePiece[]): Promise<PicturePiece[]> {
  const here = await folder();
  const there = await Promise.all(pictures.map(async ({ name }) => (await info(here + name)).exists));
  return pictures.filter((_, index) => !there[index]);
}

/** Brings pictures back one by one, behind everything else. A product shows its small picture until then. Answers how many failed. */
export async function restorePictures(pictures: readonly PicturePiece[], place: PiecePlace): Promise<number> {
  const here = await folder();
  let failed = 0;
  for (const picture of pictures) {
    try {
      const uri = here + picture.name;
      if ((await info(uri)).exists) continue;
      await writeBytes(uri, await readPieceBytes(picture, place));
    } catch {
      failed += 1;
    }
  }
  return failed;
}
