import { sha256 } from './hashes';

/**
 * The id of something that there is once, such as the general category of a branch: devices that make it apart from
 * each other make the same record.
 */
export function namedUuid(...names: readonly string[]): string {
  const hash = sha256(new TextEncoder().encode(names.join('\n')));
  const hex = Array.from(hash.slice(0, 16), (byte, index) => {
    if (index === 6) return (byte & 0x0f) | 0x80;
    return index === 8 ? (byte & 0x3f) | 0x80 : byte;
  })
    .map((byte) => byte.toString(16).padStart(2, '0'))
    .join('');
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

/** Whether something was made by itself, and not by somebody's hand. */
export const isNamedUuid = (id: string): boolean => id.charAt(14) === '8';
