import { getDocumentAsync } from 'expo-document-picker';
import { readBytes } from './files';

export interface PickedFile {
  name: string;
  bytes: Uint8Array;
}

/** A file that somebody chose. It may be too large to be read. */
export interface ChosenFile {
  name: string;
  /** The file's type as the system tells it, if it does. */
  type?: string;
  size?: number;
  /**
   * Where the system has put a copy for this app, which stays until somebody removes it. Browsers hand over
   * the file itself.
   */
  copy?: string;
  read(): Promise<Uint8Array<ArrayBuffer>>;
}

/** Asks for files of these types, in the order in which they were chosen; none for somebody who changed their mind. */
export async function chooseFiles(types: readonly string[], multiple = true): Promise<ChosenFile[]> {
  const { assets } = await getDocumentAsync({ type: [...types], copyToCacheDirectory: true, multiple });
  return (assets ?? []).map(({ name, mimeType: type, size, file, uri }) => ({
    name,
    type,
    size,
    copy: file ? undefined : uri,
    read: async () => (file ? new Uint8Array(await file.arrayBuffer()) : readBytes(uri)),
  }));
}

/** Asks for one file of these types; null for somebody who changed their mind. */
export const chooseFile = async (types: readonly string[]): Promise<ChosenFile | null> =>
  (await chooseFiles(types, false))[0] ?? null;

export async function pickFile(types: readonly string[]): Promise<PickedFile | null> {
  const chosen = await chooseFile(types);
  return chosen && { name: chosen.name, bytes: await chosen.read() };
}
