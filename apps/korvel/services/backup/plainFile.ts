import { gzipSync } from 'fflate';
import type { LargeFile } from '@/platform/storage/largeFiles';
import {
  allPiecesOf,
  asIndex,
  type BackupIndex,
  DAMAGED,
  hashOf,
  INVALID_FORMAT,
  type PiecePlace,
  packBytes,
} from './backupForm';
import { gunzipAtMost } from './gunzipAtMost';

// Everything in one file. Each part is a gzip file of its own, so that any tool unpacks the whole as one text: the records of a
// shop can be read in ten years, also without this app.

/** Says in the same number of bytes, whatever it says, how long the index behind it is, and its hash. */
const headOf = (bytes: number, hash: string) =>
  gzipSync(
    new TextEncoder().encode(
      `{"product":"korvel","index":${String(bytes).padStart(12)},"sha256":"${hash}"}\n`,
    ),
    { level: 0, mtime: 0 },
  );
const HEAD_BYTES = headOf(0, '0'.repeat(64)).length;

const MOST_INDEX_BYTES = 64 * 1024 * 1024;

interface FileIndex {
  index: BackupIndex;
  /** How long each piece is in the file, in their order. */
  packed: number[];
}

export async function* toPlainFile(index: BackupIndex, place: PiecePlace): AsyncGenerator<Uint8Array> {
  const pieces = allPiecesOf(index);
  const packed: number[] = [];
  for (const { hash } of pieces) packed.push((await place.get(hash)).length);
  const first = packBytes(
    new TextEncoder().encode(`${JSON.stringify({ index, packed } satisfies FileIndex)}\n`),
  );
  yield headOf(first.length, await hashOf(first));
  yield first;
  for (const { hash } of pieces) yield place.get(hash);
}

const asText = (bytes: Uint8Array) => new TextDecoder().decode(bytes);

/** Opens a file that somebody has kept. Nothing is read but its index. */
export async function openPlainFile(file: LargeFile): Promise<{ index: BackupIndex; place: PiecePlace }> {
  let told: Partial<FileIndex>;
  let end: number;
  try {
    const head: { product?: string; index?: number; sha256?: string } = JSON.parse(
      asText(gunzipAtMost(await file.read(0, HEAD_BYTES), HEAD_BYTES)),
    );
    end = HEAD_BYTES + Number(head.index);
    if (head.product !== 'korvel' || !(end <= file.size)) throw new Error(INVALID_FORMAT);
    const packed = await file.read(HEAD_BYTES, end);
    if ((await hashOf(packed)) !== head.sha256) throw new Error(INVALID_FORMAT);
    told = JSON.parse(asText(gunzipAtMost(packed, MOST_INDEX_BYTES)));
  } catch {
    throw new Error(INVALID_FORMAT);
  }
  const index = asIndex(told.index);
  const places = new Map<string, [from: number, to: number]>();
  for (const [number, { hash }] of allPiecesOf(index).entries()) {
    const to = end + Number(told.packed?.[number]);
    if (!(to >= end)) throw new Error(INVALID_FORMAT);
    places.set(hash, [end, to]);
    end = to;
  }
  // Cut short on its way, by a full disk or a lost connection.
  if (end > file.size) throw new Error(DAMAGED);
  return {
    index,
    place: {
      has: async (hash) => places.has(hash),
      put: () => Promise.reject(new Error('A kept file is never changed.')),
      async get(hash) {
        const [from, to] = places.get(hash) ?? [0, 0];
        return file.read(from, to);
      },
    },
  };
}
