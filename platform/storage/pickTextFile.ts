import { readSavedText } from '@/platform/values/savedText';
import { pickFile } from './pickFile';

export interface PickedText {
  name: string;
  text: string;
}

/** Asks for one file of these types and reads it as text; null for somebody who changed their mind. */
export async function pickTextFile(types: readonly string[]): Promise<PickedText | null> {
  const picked = await pickFile(types);
  return picked && { name: picked.name, text: readSavedText(picked.bytes) };
}
