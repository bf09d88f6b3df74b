import { getDocumentAsync } from 'expo-document-picker';
import { readBytes } from './files';

export interface PickedFile {
  name: string;
  bytes: Uint8Array;
}

/** Asks for one file of these types; null for somebody who changed their mind. */
export async function pickFile(types: readonly string[]): Promise<PickedFile | null> {
  const { assets } = await getDocumentAsync({ type: [...types], copyToCacheDirectory: true });
  const [picked] = assets ?? [];
  if (!picked) return null;
  // Browsers hand over the file itself.
  const bytes = picked.file ? new Uint8Array(await picked.file.arrayBuffer()) : await readBytes(picked.uri);
  return { name: picked.name, bytes };
}
