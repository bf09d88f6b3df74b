import { Gunzip } from 'fflate';

/** Unpacks no more than that: a few bytes may unpack to more than a device can hold. */
export function gunzipAtMost(packed: Uint8Array, most: number): Uint8Array {
  const parts: Uint8Array[] = [];
  let size = 0;
  const stream = new Gunzip((part) => {
    size += part.length;
    if (size > most) throw new Error('Too large.');
    parts.push(part);
  });
  const STEP = 65_536;
  for (let start = 0; start < packed.length; start += STEP) {
    stream.push(packed.subarray(start, start + STEP), start + STEP >= packed.length);
  }
  const whole = new Uint8Array(size);
  let place = 0;
  for (const part of parts) {
    whole.set(part, place);
    place += part.length;
  }
  return whole;
}
