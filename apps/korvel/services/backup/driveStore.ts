import { getValidAccessToken } from '@/apps/korvel/services/printing/google/googleAccount';
import { driveFetch, driveFolder, driveGet } from '@/apps/korvel/services/printing/google/googleDrive';
import { sha256Hex } from '@/platform/values/crypto';
import { allPiecesOf, asIndex, type BackupIndex, DAMAGED, hashOf, type PiecePlace } from './backupForm';

// The owner's own drive. A backup is an index among the backups that people see there, and pieces beside it; those that an earlier
// backup has sent are there already.

const FOLDER = 'Korvel Backups';
const TOKEN_MS = 12_000;
const AT_ONCE = 3;
const MOST_LISTED = 30;

export interface DriveBackupFile {
  id: string;
  name: string;
  createdTime: string;
  /** The size in digits, as the drive tells it. */
  size?: string;
  appProperties?: Readonly<Record<string, string>>;
}

interface StoredPiece {
  id: string;
  name: string;
  size?: string;
  sha256Checksum?: string;
  appProperties?: Readonly<Record<string, string>>;
}

export const NOT_CONNECTED = 'NOT_CONNECTED';

export async function requireToken(): Promise<string> {
  const token = await getValidAccessToken();
  if (!token) throw new Error(NOT_CONNECTED);
  return token;
}

/** A backup on the device does not wait for Google. */
export async function resolveDriveTokenQuickly(): Promise<string | null> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<null>((resolve) => {
    timer = setTimeout(() => resolve(null), TOKEN_MS);
  });
  return Promise.race([getValidAccessToken(), late]).finally(() => clearTimeout(timer));
}

interface NewFile {
  name: string;
  mimeType: string;
  parents: string[];
  appProperties: Readonly<Record<string, string>>;
}

const FAILED = 'Drive upload verification failed.';

/** Answers what is wrong with a stored file. Where the drive doesn't say what it has, the file is read back. */
async function faultOf(token: string, stored: StoredPiece, content: Uint8Array): Promise<string | undefined> {
  if (stored.size !== undefined && Number(stored.size) !== content.length) return FAILED;
  const hash = stored.sha256Checksum ?? (await hashOf(await download(token, stored.id)));
  return hash === (await hashOf(content)) ? undefined : 'Drive upload checksum verification failed.';
}

/** Sends a file. One that arrives as another than was sent leaves the drive again: nobody may take it for a backup. */
async function upload(token: string, file: NewFile, content: Uint8Array): Promise<StoredPiece> {
  const boundary = `korvel_bkp_${file.name.replace(/[^\w]/g, '')}`.slice(0, 70);
  const open = `--${boundary}\r\nContent-Type: application/json; charset=UTF-8\r\n\r\n${JSON.stringify(file)}\r\n--${boundary}\r\nContent-Type: ${file.mimeType}\r\n\r\n`;
  const [head, tail] = [open, `\r\n--${boundary}--`].map((text) => new TextEncoder().encode(text));
  const parts = [head ?? new Uint8Array(), content, tail ?? new Uint8Array()];
  const body = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0));
  let place = 0;
  for (const part of parts) {
    body.set(part, place);
    place += part.length;
  }
  const answer = await driveFetch(
    token,
    '/upload/drive/v3/files?uploadType=multipart&fields=id,name,size,sha256Checksum',
    { method: 'POST', headers: { 'Content-Type': `multipart/related; boundary=${boundary}` }, body },
  );
  if (!answer.ok) throw new Error(`Drive upload failed: ${await answer.text()}`);
  const stored = (await answer.json()) as StoredPiece;
  const fault = await faultOf(token, stored, content);
  if (!fault) return stored;
  // Where the line breaks here, the next backup sees by the checksum that this piece is spoilt.
  await driveFetch(token, `/drive/v3/files/${encodeURIComponent(stored.id)}`, { method: 'DELETE' }).catch(
    () => undefined,
  );
  throw new Error(fault);
}

async function download(token: string, id: string): Promise<Uint8Array> {
  const answer = await driveFetch(token, `/drive/v3/files/${encodeURIComponent(id)}?alt=media`);
  if (!answer.ok) throw new Error('Could not download backup file from Google Drive.');
  return new Uint8Array(await answer.arrayBuffer());
}

/** Whether the drive still has a piece as it was sent: `packed` is the checksum that it had then. */
const isWhole = ({ sha256Checksum, appProperties: { packed } = {} }: StoredPiece): boolean =>
  packed !== undefined && (sha256Checksum ?? packed) === packed;

/**
 * Every piece that the drive has, wherever somebody may have moved it, by its hash. A backup sends one that is not whole again, and
 * a restore takes it only where there is no better one.
 */
async function storedPieces(token: string): Promise<Map<string, { id: string; isWhole: boolean }>> {
  const found = new Map<string, { id: string; isWhole: boolean }>();
  for (let pageToken: string | undefined = ''; pageToken !== undefined; ) {
    const page: { files?: StoredPiece[]; nextPageToken?: string } = await driveGet(token, '/files', {
      q: "appProperties has { key='korvel_piece' and value='true' } and trashed=false",
      fields: 'nextPageToken,files(id,name,sha256Checksum,appProperties)',
      pageSize: '1000',
      ...(pageToken && { pageToken }),
    });
    for (const file of page.files ?? []) {
      const hash = file.name.replace(/\.gz$/, '');
      if (!found.get(hash)?.isWhole) found.set(hash, { id: file.id, isWhole: isWhole(file) });
    }
    pageToken = page.nextPageToken;
  }
  return found;
}

/** Sends what the drive lacks, and the index last: a backup that is listed there is complete. Answers its name. */
export async function uploadBackup(
  token: string,
  index: BackupIndex,
  { name, kind, from }: { name: string; kind: string; from: PiecePlace },
  onPiece: (completed: number, total: number) => void = () => undefined,
): Promise<string> {
  const folder = await driveFolder(token, FOLDER);
  const stored = await storedPieces(token);
  const missing = allPiecesOf(index).filter(({ hash }) => !stored.get(hash)?.isWhole);
  let next = 0;
  let done = 0;
  const sendNext = async () => {
    for (let piece = missing[next]; piece; piece = missing[next]) {
      next += 1;
      const packed = await from.get(piece.hash);
      await upload(
        token,
        {
          name: `${piece.hash}.gz`,
          mimeType: 'application/gzip',
          parents: [folder],
          appProperties: { korvel_piece: 'true', packed: await hashOf(packed) },
        },
        packed,
      );
      done += 1;
      onPiece(done, missing.length);
    }
  };
  await Promise.all(Array.from({ length: Math.min(AT_ONCE, missing.length) }, sendNext));
  const text = JSON.stringify(index);
  const file = await upload(
    token,
    {
      name,
      mimeType: 'application/json',
      parents: [folder],
      appProperties: {
        korvel_backup: 'true',
        backupId: index.backupId,
        checksum: await sha256Hex(text),
        schemaVersion: String(index.version),
        kind,
      },
    },
    new TextEncoder().encode(text),
  );
  return file.name;
}

/** The newest of them, the latest first. */
export async function listDriveBackups(): Promise<DriveBackupFile[]> {
  const { files = [] } = await driveGet<{ files?: DriveBackupFile[] }>(await requireToken(), '/files', {
    q: "name contains 'korvel-backup-' and trashed=false",
    orderBy: 'createdTime desc',
    fields: 'files(id,name,createdTime,size,appProperties)',
    pageSize: String(MOST_LISTED),
  });
  return files;
}

/** The backup's index, and the pieces that it names as they are asked for. */
export async function openDriveBackup({
  id: fileId,
  appProperties = {},
}: DriveBackupFile): Promise<{ index: BackupIndex; place: PiecePlace }> {
  const token = await requireToken();
  const text = new TextDecoder().decode(await download(token, fileId));
  let told: unknown;
  try {
    if (appProperties.checksum && appProperties.checksum !== (await sha256Hex(text)))
      throw new Error(DAMAGED);
    told = JSON.parse(text);
  } catch {
    told = undefined;
  }
  const index = asIndex(told);
  const stored = await storedPieces(token);
  return {
    index,
    place: {
      has: async (hash) => stored.has(hash),
      put: () => Promise.reject(new Error('Only a backup sends pieces.')),
      async get(hash) {
        const known = stored.get(hash);
        if (!known) throw new Error(`BACKUP_DATASET_MISSING:${hash}`);
        // A restore may take longer than a token lasts.
        return download(await requireToken(), known.id);
      },
    },
  };
}
