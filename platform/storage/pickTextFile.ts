import { getDocumentAsync } from 'expo-document-picker';
import { readText } from './files';

export interface PickedText {
  name: string;
  text: string;
}

/** Asks for one file of these types and reads it as text; null for somebody who changed their mind. */
export async function pickTextFile(types: readonly string[]): Promise<PickedText | null> {
  const { assets } = await getDocumentAsync({ type: [...types], copyToCacheDirectory: true });
  const [picked] = assets ?? [];
  if (!picked) return null;
  // Browsers hand over the file itself.
  return { name: picked.name, text: await (picked.file ? picked.file.text() : readText(picked.uri)) };
}
