/*
 * Turns a backup of versions 1 to 3 into an index of version 4 with its rows in pieces, so that a
 * restore has one form to deal with. `asEarlier` checks the shape and has to come first, since
 * `fromEarlierForm` relies on it. The latter compares checksums where there is a manifest,
 * collects the records of each kind, queues those that the cloud takes, and keeps the remaining
 * values as settings.
 */
import '@/apps/korvel/offline/everyRecordKind';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { ROWS_OF_A_PIECE } from '@/apps/korvel/offline/store/pieces';
import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import { inSlices } from '@/apps/korvel/offline/store/storeDatabase';
import { fitsColumns } from '@/apps/korvel/offline/sync/fitsColumns';
import {
  customerOfBefore,
  quotationOfBefore,
  receivableOfBefore,
} from '@/apps/korvel/services/quotations/earlierPapers';
import { sha256Hex } from '@/platform/values/crypto';
import { type BackupIndex, DAMAGED, INVALID_FORMAT, keepPiece, type PiecePlace } from './backupForm';

/** Backups of versions 1 to 3: one document with the stored value of each key. */
interface EarlierBackup {
  version: 1 | 2 | 3;
  product: 'korvel';
  exportedAt: string;
  businessId: string;
  data: Record<string, unknown>;
  /**
   * Version 3 must have it. Where an earlier version has none, its data is taken as it stands.
   */
  manifest?: {
    backupId: string;
    kind?: string;
    datasets: ReadonlyArray<{ key: string; checksum: string; included: boolean }>;
  };
}

/**
 * `as` turns a record of an earlier shape into one of today. Where it answers undefined, the
 * record is left out.
 */
type List = readonly [
  key: string,
  list: string,
  as?: (known: Readonly<Record<string, unknown>>) => BusinessRecord | undefined,
];

/** Says where earlier backups have the records of kinds that never lay in a list on a device of today. */
const LISTS: Readonly<Record<string, readonly List[]>> = {
  sales: [['korvel.transactions.v1', 'transactions']],
  categories: [['korvel.products.cache', 'categories']],
  products: [['korvel.products.cache', 'products']],
  variants: [['korvel.products.cache', 'variants']],
  customers: [
    ['korvel:customers:v1', 'customers'],
    ['plenbo.quotations.v1', 'customers', customerOfBefore],
  ],
  employees: [['korvel.employees.cache', 'employees']],
  orders: [
    ['plenbo.quotations.v1', 'drafts', quotationOfBefore],
    ['plenbo.accounting.cache.v1', 'receivables', receivableOfBefore],
  ],
};

/**
 * A kind that names its own earlier place goes by that alone, and `LISTS` serves the others. A
 * kind found in neither has no records here.
 */
const listsOf = ({ name, options: { earlier } }: ReturnType<typeof recordKinds>[number]): readonly List[] =>
  earlier ? [[earlier.key, earlier.list, earlier.as]] : (LISTS[name] ?? []);

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export function asEarlier(value: unknown): EarlierBackup {
  // Anything that isn't an object is treated as an empty one, so it fails the checks below with
  // the same error as a wrong document.
  const backup = (isObject(value) ? value : {}) as Partial<EarlierBackup>;
  const isOne =
    backup.product === 'korvel' &&
    [1, 2, 3].includes(backup.version ?? 0) &&
    typeof backup.businessId === 'string' &&
    !Number.isNaN(Date.parse(backup.exportedAt ?? '')) &&
    isObject(backup.data) &&
    (backup.version !== 3 || Array.isArray(backup.manifest?.datasets));
  if (!isOne) throw new Error(INVALID_FORMAT);
  return backup as EarlierBackup;
}

/** Answers only the data that the list vouches for, and only as it was. */
async function checkedData({ data, manifest }: EarlierBackup): Promise<Record<string, unknown>> {
  if (!manifest) return data;
  const checked: Record<string, unknown> = {};
  for (const { key, checksum } of manifest.datasets) {
    // A part of a chain, whose other parts lie elsewhere.
    if (!(key in data)) throw new Error(`BACKUP_DATASET_MISSING:${key}`);
    // The checksum is over the JSON text, so even the same fields in another order count as
    // damage.
    if ((await sha256Hex(JSON.stringify(data[key]))) !== checksum) throw new Error(`${DAMAGED}:${key}`);
    checked[key] = data[key];
  }
  return checked;
}

/**
 * The same backup in today's form, which is restored like any other. Where a cloud knows the business, it has all that can
 * change, and newer: only what was written once is taken, and sent again in case it never arrived.
 */
export async function fromEarlierForm(
  backup: EarlierBackup,
  isInCloud: boolean,
  place: PiecePlace,
): Promise<BackupIndex> {
  const { businessId, exportedAt, manifest } = backup;
  const data = await checkedData(backup);
  const tables: BackupIndex['tables'] = {};
  const waiting: string[] = [];
  const branchIds = new Set<string>();
  for (const kind of recordKinds()) {
    const { name, options } = kind;
    if (isInCloud && options.isWritten !== 'once') continue;
    const records = listsOf(kind).flatMap(([key, list, as]) => {
      const value = data[key];
      const found = isObject(value) && Array.isArray(value[list]) ? value[list].filter(isObject) : [];
      return found.flatMap((known): BusinessRecord[] => {
        const record = as ? as(known) : (known as unknown as BusinessRecord);
        // A record that names no business belongs to the backup's own. One of another business, or
        // without a text as its id, is left out without failing the rest.
        if (typeof record?.id !== 'string' || (record.businessId ?? businessId) !== businessId) return [];
        // An empty `updatedAt` takes the time of the export too, which `??` would let through.
        const whole = { ...record, businessId, updatedAt: record.updatedAt || exportedAt };
        return fitsColumns(kind, whole) ? [whole] : [];
      });
    });
    if (records.length === 0) continue;
    const pieces: BackupIndex['tables'][string] = [];
    for (const slice of inSlices(records, ROWS_OF_A_PIECE)) {
      // The cloud has nothing of them, as far as anybody knows.
      pieces.push(
        await keepPiece(
          slice.map((record) => `${JSON.stringify(record)}\t`),
          place,
        ),
      );
    }
    tables[name] = pieces;
    for (const { id, branchId = '' } of records) {
      if (branchId) branchIds.add(branchId);
      // Kinds without a cloud, and those that are only read from it, are restored but don't wait
      // to be sent.
      if (!options.cloud || options.cloud.isReadOnly) continue;
      const entry = { id, businessId, branchId, isRemoval: false, queuedAt: exportedAt, attempts: 0 };
      // The values count by their place in the row, so none may be moved or dropped; the entry
      // itself comes last, as JSON.
      const row = [name, businessId, branchId, id, exportedAt, '', 0, 0, null, null, JSON.stringify(entry)];
      waiting.push(JSON.stringify(row));
    }
  }
  // Kept even when nothing waits: the table is then one piece without rows.
  tables.waiting = [await keepPiece(waiting, place)];
  // Goes over all kinds, also those skipped above for a business in the cloud. Otherwise their
  // lists would come back as settings.
  const owned = new Set(recordKinds().flatMap((kind) => listsOf(kind).map(([key]) => key)));
  // The value is made into JSON twice, first as the stored text and then as part of the line: key
  // `a` with `{"x":1}` gives `["a","{\"x\":1}"]`.
  const values = Object.entries(data).flatMap(([key, value]) =>
    owned.has(key) || value === null ? [] : [JSON.stringify([key, JSON.stringify(value)])],
  );
  // Without a manifest the id comes from the time of the export, so the same document gets the
  // same id each time: 1970-01-01T00:00:01Z gives `legacy-1000`.
  return {
    product: 'korvel',
    version: 4,
    exportedAt,
    businessId,
    tables,
    pictures: [],
    backupId: manifest?.backupId ?? `legacy-${Date.parse(exportedAt)}`,
    appVersion: `${backup.version}`,
    branchIds: [...branchIds],
    values: await keepPiece(values, place),
    till: await keepPiece([], place),
  };
}
