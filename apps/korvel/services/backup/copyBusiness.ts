import '@/apps/korvel/offline/everyRecordKind';
import { COPYING, copiedTables, readRows, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { markPieces, ROWS_OF_A_PIECE } from '@/apps/korvel/offline/store/pieces';
import { placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import { writerHere } from '@/apps/korvel/offline/sync/sentCopies';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import type { SqlExecutor } from '@/platform/storage/sqlite';
import { newUuid } from '@/platform/values/newUuid';
import { type BackupIndex, keepPiece, type Piece, type PiecePlace } from './backupForm';
import { copyValues } from './backupValues';
import { keepPictures, picturesIn } from './pictures';
import { privateKinds } from './privateKinds';

interface ChangedPiece {
  kind: string;
  piece: number;
}
type Rows = ChangedPiece & { lines: Map<string, string[]> };

/**
 * The changes of a selling shop come to a dozen pieces; so many are read while its sales wait for a moment.
 */
const FEW = 24;

const changedPieces = () => readRows<ChangedPiece>('SELECT kind, piece FROM changed_pieces', []);

type IsLeftOut = (businessId: string, kind: string) => boolean;

async function readRowsOf(
  { kind, piece }: ChangedPiece,
  isLeftOut: IsLeftOut,
  sql: SqlExecutor,
): Promise<Rows> {
  const table = copiedTables().find(({ name }) => name === kind);
  const lines = new Map<string, string[]>();
  // This version no longer has that kind.
  if (!table) return { kind, piece, lines };
  const first = piece * ROWS_OF_A_PIECE;
  const about = table.copied.about ?? `'${kind}'`;
  const rows = await sql.all<{ business_id: string; about: string; line: string }>(
    `SELECT business_id, ${about} AS about, ${table.copied.line} AS line FROM ${kind} WHERE rowid >= ? AND rowid < ? ORDER BY rowid`,
    [first, first + ROWS_OF_A_PIECE],
  );
  for (const { business_id, about: of, line } of rows) {
    if (isLeftOut(business_id, of)) continue;
    const own = lines.get(business_id);
    if (own) own.push(line);
    else lines.set(business_id, [line]);
  }
  await sql.run('UPDATE changed_pieces SET is_read = 1 WHERE kind = ? AND piece = ?', [kind, piece]);
  return { kind, piece, lines };
}

async function keep(read: readonly Rows[], place: PiecePlace) {
  const kept: Array<ChangedPiece & Piece & { businessId: string; pictures: string[] }> = [];
  for (const { kind, piece, lines } of read) {
    for (const [businessId, own] of lines) {
      kept.push({ kind, piece, businessId, pictures: picturesIn(own), ...(await keepPiece(own, place)) });
    }
  }
  await writeTogether(async ({ sql }) => {
    for (const { kind, piece } of read) {
      await sql.run('DELETE FROM copied_pieces WHERE kind = ? AND piece = ?', [kind, piece]);
      // Unless it was changed again since it was read.
      await sql.run('DELETE FROM changed_pieces WHERE kind = ? AND piece = ? AND is_read = 1', [kind, piece]);
    }
    for (const { businessId, kind, piece, hash, rows, bytes, pictures } of kept) {
      const row = [businessId, kind, piece, hash, rows, bytes, pictures.join('/')];
      await sql.run(`INSERT INTO copied_pieces VALUES (${placeholders(row.length)})`, row);
    }
  });
  return kept;
}

/** A place that has lost a piece, or never had it, is given it again. */
async function markMissing(businessId: string, place: PiecePlace) {
  const copied = await readRows<ChangedPiece & { hash: string }>(
    'SELECT kind, piece, hash FROM copied_pieces WHERE business_id = ?',
    [businessId],
  );
  const missing: ChangedPiece[] = [];
  for (const piece of copied) if (!(await place.has(piece.hash))) missing.push(piece);
  if (missing.length === 0) return;
  await writeTogether(async ({ sql }) => {
    for (const { kind, piece } of missing) {
      await sql.run('INSERT OR REPLACE INTO changed_pieces VALUES (?, ?, 0)', [kind, piece]);
    }
  });
}

/** One copy at a time, in all tabs; a restore counts as one. */
export const whileNobodyCopies = <T>(work: () => Promise<T>): Promise<T> =>
  keyValueStore.withLock(COPYING, work);

export interface CopyOptions {
  businessName?: string;
  branchIds?: readonly string[];
  userId?: string;
  /** Whether the cloud has the business, and with it what no PIN opens: that comes from there. */
  isInCloud?: boolean;
  onProgress?(completed: number, total: number): void;
}

/** Copies one business as it is at one moment, while its tills go on selling. Killed, it goes on from there the next time. */
export async function copyBusiness(
  businessId: string,
  place: PiecePlace,
  options: CopyOptions = {},
): Promise<BackupIndex> {
  const { businessName, branchIds = [], userId, isInCloud = false, onProgress } = options;
  const left = isInCloud ? privateKinds() : new Map<string, string>();
  const isLeftOut: IsLeftOut = (owner, kind) => owner === businessId && left.has(kind);
  await writeTogether(({ sql }) =>
    markPieces(
      sql,
      copiedTables().map(({ name }) => name),
    ),
  );
  await markMissing(businessId, place);
  let due = await changedPieces();
  const total = due.length;
  for (let before = Number.POSITIVE_INFINITY; due.length > FEW && due.length < before; ) {
    before = due.length;
    for (const [done, piece] of due.entries()) {
      const read = await writeTogether(({ sql }) => readRowsOf(piece, isLeftOut, sql));
      await keep([read], place);
      onProgress?.(done + 1, Math.max(total, due.length));
    }
    due = await changedPieces();
  }
  // The moment: whatever is not read here is as it was copied.
  const { exportedAt, read, others, settings } = await writeTogether(async ({ sql }) => {
    const last = await sql.all<ChangedPiece>('SELECT kind, piece FROM changed_pieces');
    const found: Rows[] = [];
    for (const piece of last) found.push(await readRowsOf(piece, isLeftOut, sql));
    return {
      exportedAt: new Date().toISOString(),
      read: found,
      others: await sql.all<ChangedPiece & Piece & { pictures: string }>(
        `SELECT kind, piece, hash, rows, bytes, pictures FROM copied_pieces c WHERE business_id = ?
           AND NOT EXISTS (SELECT 1 FROM changed_pieces d WHERE d.kind = c.kind AND d.piece = c.piece)`,
        [businessId],
      ),
      settings: await copyValues(businessId),
    };
  });
  const latest = (await keep(read, place)).filter((piece) => piece.businessId === businessId);
  const earlier = others.map((piece) => ({ ...piece, pictures: piece.pictures.split('/').filter(Boolean) }));
  const all = [...earlier, ...latest]
    // A piece of these kinds was copied before the cloud had the business.
    .filter(({ kind }) => !left.has(kind))
    .sort((a, b) => a.piece - b.piece);
  const tables: Record<string, Piece[]> = {};
  for (const { kind, hash, rows, bytes } of all) {
    const pieces = tables[kind] ?? [];
    tables[kind] = pieces;
    pieces.push({ hash, rows, bytes });
  }
  const keepValues = (rows: ReadonlyArray<readonly [string, string]>) =>
    keepPiece(
      rows.map((row) => JSON.stringify(row)),
      place,
    );
  return {
    product: 'korvel',
    version: 4,
    backupId: `bkp-${newUuid()}`,
    exportedAt,
    appVersion: buildSettings.appVersion,
    businessId,
    businessName,
    branchIds: [...branchIds],
    userId,
    writer: await writerHere(),
    tables,
    values: await keepValues(settings.values),
    till: await keepValues(settings.till),
    pictures: await keepPictures(all.flatMap(({ pictures }) => pictures)),
  };
}
