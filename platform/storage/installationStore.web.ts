import { openObjectStore } from '@/platform/web/indexedDb';

const texts = openObjectStore('korvel-installation', 'kv');

/** Null also where the browser has no database or will not open it. */
export async function idbGet(key: string): Promise<string | null> {
  try {
    return (await texts.read<string | undefined>((store) => store.get(key))) ?? null;
  } catch {
    return null;
  }
}

export async function idbSet(key: string, value: string): Promise<void> {
  try {
    await texts.write((store) => store.put(value, key));
  } catch {
    // The key-value store still has it.
  }
}
