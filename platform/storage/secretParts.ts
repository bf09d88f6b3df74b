import { createNamedQueues } from '@/platform/values/taskQueue';

/** A secure store as phones have it: short values under plain names. */
export interface SecretPlaces {
  getItem(name: string): Promise<string | null>;
  setItem(name: string, value: string): Promise<void>;
  deleteItem(name: string): Promise<void>;
}

// Phones promise 2,048 bytes a value, and a character may need three of them.
const partLength = 600;

/** Every character outside the allowed ones by its code, "_" included, so that no two keys share a name. */
function nameOf(key: string): string {
  return key.replace(/[^A-Za-z0-9.-]/g, (char) => `_${char.charCodeAt(0).toString(16).padStart(4, '0')}`);
}

function split(value: string): string[] {
  const parts: string[] = [];
  for (let start = 0; start < value.length; ) {
    let end = start + partLength;
    // Half of a character pair is no text that a phone could store.
    if (/[\uD800-\uDBFF]/.test(value.charAt(end - 1))) end -= 1;
    parts.push(value.slice(start, end));
    start = end;
  }
  return parts;
}

interface Head {
  /** Where the parts of a long value lie: a new value never overwrites the parts of the one that still counts. */
  side: 'a' | 'b';
  parts: number;
}

function readHead(stored: string | null): Head | null {
  const [, side, parts] = /^#([ab]):(\d+)$/.exec(stored ?? '') ?? [];
  return side === 'a' || side === 'b' ? { side, parts: Number(parts) } : null;
}

/** Keeps values of any length, in parts; a value is there whole or as it was before. */
export function createSecretParts(places: SecretPlaces) {
  const inTurn = createNamedQueues();

  async function dropParts(name: string, head: Head | null) {
    for (let part = 0; part < (head?.parts ?? 0); part += 1) {
      await places.deleteItem(`${name}_${head?.side}${part}`);
    }
  }

  async function read(name: string): Promise<string | null> {
    const stored = await places.getItem(name);
    if (stored?.startsWith('=')) return stored.slice(1);
    const head = readHead(stored);
    if (!head) return null;
    const parts = await Promise.all(
      Array.from({ length: head.parts }, (_, part) => places.getItem(`${name}_${head.side}${part}`)),
    );
    return parts.includes(null) ? null : parts.join('');
  }

  async function write(name: string, value: string) {
    const before = readHead(await places.getItem(name));
    if (value.length <= partLength) {
      await places.setItem(name, `=${value}`);
    } else {
      const side = before?.side === 'a' ? 'b' : 'a';
      const parts = split(value);
      for (const [part, text] of parts.entries()) await places.setItem(`${name}_${side}${part}`, text);
      await places.setItem(name, `#${side}:${parts.length}`);
    }
    await dropParts(name, before);
  }

  async function remove(name: string) {
    const before = readHead(await places.getItem(name));
    await places.deleteItem(name);
    await dropParts(name, before);
  }

  return {
    getItem: (key: string) => inTurn(key, () => read(nameOf(key))),
    setItem: (key: string, value: string) => inTurn(key, () => write(nameOf(key), value)),
    removeItem: (key: string) => inTurn(key, () => remove(nameOf(key))),
  };
}
