// SHA-256 without the device's own: for pages that came over plain http, from which browsers hide theirs, and for key
// stretching, where a call into the device for each of thousands of rounds would take minutes.

const roundConstants = new Uint32Array(64);
const initialState = new Uint32Array(8);

/** The first 32 bits after the point: of the cube roots of the first 64 primes, and the square roots of 8. */
function fillConstants() {
  const fraction = (value: number) => ((value - Math.floor(value)) * 2 ** 32) >>> 0;
  const primes: number[] = [];
  for (let candidate = 2; primes.length < 64; candidate += 1) {
    if (primes.every((prime) => candidate % prime !== 0)) primes.push(candidate);
  }
  for (const [index, prime] of primes.entries()) {
    roundConstants[index] = fraction(Math.cbrt(prime));
    if (index < 8) initialState[index] = fraction(Math.sqrt(prime));
  }
}
fillConstants();

const schedule = new Uint32Array(64);
const at = (words: Uint32Array, index: number) => words[index] as number;
const rotate = (word: number, by: number) => (word >>> by) | (word << (32 - by));

function compress(state: Uint32Array, block: DataView, offset: number) {
  for (let i = 0; i < 16; i += 1) schedule[i] = block.getUint32(offset + i * 4);
  for (let i = 16; i < 64; i += 1) {
    const w15 = at(schedule, i - 15);
    const w2 = at(schedule, i - 2);
    const s0 = rotate(w15, 7) ^ rotate(w15, 18) ^ (w15 >>> 3);
    const s1 = rotate(w2, 17) ^ rotate(w2, 19) ^ (w2 >>> 10);
    schedule[i] = (at(schedule, i - 16) + s0 + at(schedule, i - 7) + s1) | 0;
  }
  let [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = state;
  for (let i = 0; i < 64; i += 1) {
    const s1 = rotate(e, 6) ^ rotate(e, 11) ^ rotate(e, 25);
    const t1 = (h + s1 + ((e & f) ^ (~e & g)) + at(roundConstants, i) + at(schedule, i)) | 0;
    const s0 = rotate(a, 2) ^ rotate(a, 13) ^ rotate(a, 22);
    const t2 = (s0 + ((a & b) ^ (a & c) ^ (b & c))) | 0;
    h = g;
    g = f;
    f = e;
    e = (d + t1) | 0;
    d = c;
    c = b;
    b = a;
    a = (t1 + t2) | 0;
  }
  for (const [index, word] of [a, b, c, d, e, f, g, h].entries()) {
    state[index] = (at(state, index) + word) | 0;
  }
}

/** Goes on from a state that has already taken in `taken` bytes, a multiple of 64. */
function finish(start: Uint32Array, taken: number, bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const state = start.slice();
  const padded = new Uint8Array(Math.ceil((bytes.length + 9) / 64) * 64);
  padded.set(bytes);
  padded[bytes.length] = 0x80;
  const view = new DataView(padded.buffer);
  const bits = (taken + bytes.length) * 8;
  view.setUint32(padded.length - 8, Math.floor(bits / 2 ** 32));
  view.setUint32(padded.length - 4, bits >>> 0);
  for (let offset = 0; offset < padded.length; offset += 64) compress(state, view, offset);
  const digest = new Uint8Array(32);
  const out = new DataView(digest.buffer);
  state.forEach((word, index) => {
    out.setUint32(index * 4, word);
  });
  return digest;
}

export function sha256(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  return finish(initialState, 0, bytes);
}

/** HMAC-SHA256 under one key: the key's own blocks are taken in once, however many messages follow. */
export function hmacSha256(key: Uint8Array): (message: Uint8Array) => Uint8Array<ArrayBuffer> {
  const short = key.length > 64 ? sha256(key) : key;
  const stateAfter = (mask: number) => {
    const block = new Uint8Array(64).fill(mask);
    short.forEach((byte, index) => {
      block[index] = byte ^ mask;
    });
    const state = initialState.slice();
    compress(state, new DataView(block.buffer), 0);
    return state;
  };
  const inner = stateAfter(0x36);
  const outer = stateAfter(0x5c);
  return (message) => finish(outer, 64, finish(inner, 64, message));
}

export interface KeyStretching {
  password: Uint8Array;
  salt: Uint8Array;
  iterations: number;
  bytes: number;
}

/** PBKDF2 with HMAC-SHA256. */
export function pbkdf2Sha256({ password, salt, iterations, bytes }: KeyStretching): Uint8Array<ArrayBuffer> {
  const sign = hmacSha256(password);
  const result = new Uint8Array(bytes);
  for (let block = 1, offset = 0; offset < bytes; block += 1, offset += 32) {
    const first = new Uint8Array(salt.length + 4);
    first.set(salt);
    new DataView(first.buffer).setUint32(salt.length, block);
    let last = sign(first);
    const sum = last.slice();
    for (let round = 1; round < iterations; round += 1) {
      last = sign(last);
      last.forEach((byte, index) => {
        sum[index] = (sum[index] as number) ^ byte;
      });
    }
    result.set(sum.subarray(0, bytes - offset), offset);
  }
  return result;
}
