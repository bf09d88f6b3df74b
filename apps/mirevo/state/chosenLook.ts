import { keyValueStore } from '@/platform/storage/keyValueStore';

/** Ids; null where nothing was chosen yet. */
export interface ChosenLook {
  themeId: string | null;
  logoStyle: string | null;
}

const keys = { themeId: 'mirevo.themeId', logoStyle: 'mirevo.logoStyle' } as const;

/** The look is kept for the whole visit, so that coming back to the planner waits for nothing. */
let chosen: Promise<ChosenLook> | null = null;

async function read(): Promise<ChosenLook> {
  try {
    const [themeId, logoStyle] = await keyValueStore.multiGet([keys.themeId, keys.logoStyle]);
    return { themeId: themeId?.[1] ?? null, logoStyle: logoStyle?.[1] ?? null };
  } catch {
    return { themeId: null, logoStyle: null };
  }
}

export function readChosenLook(): Promise<ChosenLook> {
  chosen ??= read();
  return chosen;
}

/** The look on the screen stands, whether the device can keep it or not. */
export function keepChosenLook(part: keyof ChosenLook, id: string): void {
  chosen = readChosenLook().then((look) => ({ ...look, [part]: id }));
  keyValueStore.setItem(keys[part], id).catch(() => undefined);
}
