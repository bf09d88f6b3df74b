import { gunzipSync, gzipSync } from 'fflate';
import { sha256Bytes, toHex } from '@/platform/values/crypto';

// A backup is an index that names pieces. A piece is text, a record on each line, packed with gzip and named by the
// SHA-256 of what is packed: a piece that has not changed is the same one in every backup, and is stored and sent once.

export interface Piece {
  hash: string;
  rows: number;
  /** The size before it is packed. */
  bytes: number;
}

/** A picture that lies in a file of its own: one row. */
export interface PicturePiece extends Piece {
  name: string;
}

export interface BackupIndex {
  product: 'korvel';
  version: 4;
  backupId: string;
  exportedAt: string;
  appVersion: string;
  businessId: string;
  businessName?: string;
  branchIds: string[];
  /** Who was signed in to the cloud: others may be given more than this device was. */
  userId?: string;
  /** Names the device among those whose changes the cloud has taken. */
  writer?: string;
  /** The pieces by table, in the order in which the records were made. */
  tables: Record<string, Piece[]>;
  /** Settings of the business, a line each. */
  values: Piece;
  /** The piece that makes the device this till. */
  till: Piece;
  pictures: PicturePiece[];
}

/** A place for pieces: a folder of the device, the owner's drive, a file that somebody keeps. */
export interface PiecePlace {
  has(hash: string): Promise<boolean>;
  put(hash: string, packed: Uint8Array): Promise<void>;
  get(hash: string): Promise<Uint8Array>;
}

/** Said where not all of a backup is there, or something in it is not as it was made. */
export const DAMAGED = 'BACKUP_CHECKSUM_MISMATCH';
export const INVALID_FORMAT = 'INVALID_FORMAT';

export const packBytes = (bytes: Uint8Array): Uint8Array => gzipSync(bytes, { mtime: 0 });

export const hashOf = async (bytes: Uint8Array): Promise<string> =>
  toHex(await sha256Bytes(new Uint8Array(bytes)));

/** Larger than any real piece: a few bytes may unpack to more than a device holds. */
const MOST_BYTES = 64 * 1024 * 1024;

/** Unpacks a piece. Fails where a single bit of it is another than when it was made. */
export async function readPieceBytes({ hash, bytes }: Piece, place: PiecePlace): Promise<Uint8Array> {
  const packed = await place.get(hash);
  if (bytes > MOST_BYTES) throw new Error(`${DAMAGED}:${hash}`);
  let content: Uint8Array;
  try {
    content = gunzipSync(packed, { out: new Uint8Array(bytes) });
  } catch {
    throw new Error(`${DAMAGED}:${hash}`);
  }
  if (content.length !== bytes || (await hashOf(content)) !== hash) throw new Error(`${DAMAGED}:${hash}`);
  return content;
}

export async function readPiece(piece: Piece, place: PiecePlace): Promise<string[]> {
  const lines = new TextDecoder()
    .decode(await readPieceBytes(piece, place))
    .split('\n')
    .slice(0, -1);
  if (lines.length !== piece.rows) throw new Error(`${DAMAGED}:${piece.hash}`);
  return lines;
}

export async function keepPiece(lines: readonly string[], place: PiecePlace): Promise<Piece> {
  const bytes = new TextEncoder().encode(lines.map((line) => `${line}\n`).join(''));
  const piece = { hash: await hashOf(bytes), rows: lines.length, bytes: bytes.length };
  // A piece that is there already may have been cut short, by a battery or a full device.
  if ((await place.has(piece.hash)) && (await isWhole(piece, place))) return piece;
  await place.put(piece.hash, packBytes(bytes));
  if (!(await isWhole(piece, place))) throw new Error(`${DAMAGED}:${piece.hash}`);
  return piece;
}

const isWhole = (piece: Piece, place: PiecePlace) =>
  readPieceBytes(piece, place).then(
    () => true,
    () => false,
  );

/** Lists the pieces without the pictures: those come after everything else. */
export const piecesOf = ({ tables, values, till }: BackupIndex): Piece[] => [
  ...Object.values(tables).flat(),
  values,
  till,
];

/** All pieces of a backup, each of them once, whatever names it. */
export const allPiecesOf = (index: BackupIndex): Piece[] => [
  ...new Map([...piecesOf(index), ...index.pictures].map((piece) => [piece.hash, piece])).values(),
];

export const sizeOfBackup = (index: BackupIndex): number =>
  allPiecesOf(index).reduce((sum, { bytes }) => sum + bytes, 0);

const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0;

const isPiece = (value: unknown): value is Piece => {
  const piece = (value ?? {}) as Partial<Piece>;
  return /^[0-9a-f]{64}$/.test(piece.hash ?? '') && isCount(piece.rows) && isCount(piece.bytes);
};

const areTexts = (value: unknown) => Array.isArray(value) && value.every((part) => typeof part === 'string');

/** A file comes from outside: nothing of it is believed before it has the form of a backup. */
export function asIndex(value: unknown): BackupIndex {
  const index = (value ?? {}) as Partial<BackupIndex>;
  const { tables, pictures } = index;
  const isOne =
    index.product === 'korvel' &&
    index.version === 4 &&
    [index.backupId, index.exportedAt, index.appVersion, index.businessId].every(
      (text) => typeof text === 'string' && text !== '',
    ) &&
    /^[\w-]+$/.test(index.backupId ?? '') &&
    !Number.isNaN(Date.parse(index.exportedAt ?? '')) &&
    areTexts(index.branchIds) &&
    typeof tables === 'object' &&
    tables !== null &&
    Object.values(tables).every((pieces) => Array.isArray(pieces) && pieces.every(isPiece)) &&
    isPiece(index.values) &&
    isPiece(index.till) &&
    Array.isArray(pictures) &&
    pictures.every((picture) => isPiece(picture) && isPictureName(picture.name));
  if (!isOne) throw new Error(INVALID_FORMAT);
  return index as BackupIndex;
}

/** A file of the folder of pictures, and never a way out of it. */
export const isPictureName = (name: unknown): name is string =>
  typeof name === 'string' && /^[\w-][\w.-]{0,200}$/.test(name);

/** Records by kind. */
export const countsOf = ({ tables }: BackupIndex): Record<string, number> =>
  Object.fromEntries(
    Object.entries(tables).map(([name, pieces]) => [name, pieces.reduce((sum, { rows }) => sum + rows, 0)]),
  );
