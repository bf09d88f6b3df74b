import { openCloud } from '@/platform/cloud/openCloud';
import {
  cacheDirectory,
  documentDirectory,
  info,
  list,
  readBytes,
  remove,
  writeBytes,
} from '@/platform/storage/files';
import { sha256Bytes } from '@/platform/values/crypto';
import { toHex } from '@/platform/values/digests';
import type { PatientFile } from './types';

// Files that patients bring or get lie in the app's own folder, where no gallery looks, by patient and
// record: two patients of one name share nothing. They go to the cloud in pieces, so that a line that is cut
// costs one of them.

const BUCKET = 'korvel-clinic-private';
const PIECE_BYTES = 512 * 1024;

type Place = Pick<PatientFile, 'businessId' | 'branchId' | 'patientId' | 'id'>;

const folderOf = ({ businessId, branchId, patientId, id }: Place) =>
  [businessId, branchId, patientId, id].join('/');

/** Other apps tell what to do with a file by its ending. */
const endingOf = (fileName: string) => /\.([a-z0-9]{1,5})$/i.exec(fileName)?.[1]?.toLowerCase() ?? 'file';

const addressOf = async (file: Place & Pick<PatientFile, 'fileName'>): Promise<string> =>
  `${await documentDirectory()}korvel/clinic/${folderOf(file)}/file.${endingOf(file.fileName)}`;

const slicesOf = (bytes: Uint8Array<ArrayBuffer>) =>
  Array.from({ length: Math.max(1, Math.ceil(bytes.length / PIECE_BYTES)) }, (_, index) =>
    bytes.slice(index * PIECE_BYTES, (index + 1) * PIECE_BYTES),
  );

const hashOf = async (piece: Uint8Array<ArrayBuffer>) => toHex(await sha256Bytes(piece));

/** Keeps it in its place. Answers the names of its pieces. */
export async function keepPatientFile(
  file: Place & Pick<PatientFile, 'fileName'>,
  bytes: Uint8Array<ArrayBuffer>,
): Promise<string[]> {
  await writeBytes(await addressOf(file), bytes);
  return Promise.all(slicesOf(bytes).map(hashOf));
}

export const forgetPatientFile = async (file: Place & Pick<PatientFile, 'fileName'>): Promise<void> =>
  remove(await addressOf(file));

/** Sends the pieces of a file that have not arrived yet. */
export async function sendPieces(file: PatientFile): Promise<void> {
  const client = await openCloud();
  if (!client) throw new Error('Network request failed');
  const bucket = client.storage.from(BUCKET);
  const folder = folderOf(file);
  const { data: found, error: unread } = await bucket.list(folder, { limit: 1000 });
  if (unread) throw unread;
  const arrived = new Set(found.map(({ name }) => name));
  const missing = file.pieces.filter((name) => !arrived.has(name));
  if (missing.length === 0) return;
  const bytes = await readBytes(await addressOf(file));
  const slices = slicesOf(bytes);
  for (const [index, name] of file.pieces.entries()) {
    const piece = slices[index];
    if (!piece || arrived.has(name)) continue;
    const { error } = await bucket.upload(`${folder}/${name}`, piece, {
      contentType: 'application/octet-stream',
    });
    // An earlier try, whose answer was lost, had brought the piece there.
    if (error && !/exists|duplicate/i.test(error.message)) throw error;
    arrived.add(name);
  }
}

const UNREADABLE = 'This file did not arrive whole. Try again.';

/** Answers where a file lies on this device; it is fetched when somebody first opens it. */
export async function openPatientFile(file: PatientFile): Promise<string> {
  const address = await addressOf(file);
  if ((await info(address)).exists) return address;
  const client = await openCloud();
  if (!client) throw new Error('This file is not on this device.');
  const pieces: Array<Uint8Array<ArrayBuffer>> = [];
  for (const name of file.pieces) {
    const { data, error } = await client.storage.from(BUCKET).download(`${folderOf(file)}/${name}`);
    if (error) throw error;
    const piece = new Uint8Array(await new Response(data).arrayBuffer());
    if ((await hashOf(piece)) !== name) throw new Error(UNREADABLE);
    pieces.push(piece);
  }
  const whole = new Uint8Array(pieces.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  await writeBytes(address, whole);
  return address;
}

/** Papers and picked files on their way to another app. What the camera took, its own form removes: other photos lie beside it. */
const COPIES = ['clinic', 'Print', 'DocumentPicker'];

/**
 * Removes the copies that an earlier start of the app has left: nobody reads them any more, and every tool of
 * a phone may.
 */
export async function forgetCopies(): Promise<void> {
  const cache = await cacheDirectory();
  for (const folder of COPIES) for (const copy of await list(`${cache}${folder}/`)) await remove(copy);
}
