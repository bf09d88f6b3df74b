/** The Windows letters that have another number than their byte: 0x80 to 0x9F. */
const WINDOWS_LETTERS = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';

const isWindowsLetter = (byte: number) => byte >= 0x80 && byte < 0xa0;

/**
 * The text of a file that people bring along. A spreadsheet saves "CSV" in the letters of Windows unless it is asked for
 * UTF-8: read as that, each "ñ" would be lost.
 */
export function readSavedText(bytes: Uint8Array): string {
  // "Unicode text" has two bytes for each letter.
  if (bytes[0] === 0xff && bytes[1] === 0xfe) {
    const pairs = new DataView(bytes.buffer, bytes.byteOffset, bytes.length - (bytes.length % 2));
    return Array.from({ length: pairs.byteLength / 2 - 1 }, (_, index) =>
      String.fromCharCode(pairs.getUint16(index * 2 + 2, true)),
    ).join('');
  }
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    const letters: string[] = [];
    for (const byte of bytes) {
      letters.push((isWindowsLetter(byte) && WINDOWS_LETTERS[byte - 0x80]) || String.fromCharCode(byte));
    }
    return letters.join('');
  }
}

/** The letters of Windows have none: it stands there as a question mark. */
const PESO_SIGN = /^\s*([₱?]|php|p)\s*|\s*([₱?]|php|p)\s*$/gi;

/** An amount of such a file, ready to be read. */
export const withoutPesoSign = (text: string): string => text.replace(PESO_SIGN, '');
