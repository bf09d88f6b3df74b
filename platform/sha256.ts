// SHA-256 without the device's own: for pages that came over plain http, from which browsers hide theirs, and for key
// stretching, where a call into the device for each of thousands of rounds would take minutes. A phone interprets this
// code, and a call costs it more than the sums: hence the written-out rounds.

const fraction = (value: number) => ((value - Math.floor(value)) * 2 ** 32) | 0;

function findPrimes(count: number): number[] {
  const primes: number[] = [];
  for (let candidate = 2; primes.length < count; candidate += 1) {
    if (primes.every((prime) => candidate % prime !== 0)) primes.push(candidate);
  }
  return primes;
}

const primes = findPrimes(64);
const roundConstants = Int32Array.from(primes, (prime) => fraction(Math.cbrt(prime)));
const initialState = Int32Array.from(primes.slice(0, 8), (prime) => fraction(Math.sqrt(prime)));

const schedule = new Int32Array(64);
type Eight = [number, number, number, number, number, number, number, number];

/** Takes 16 words into the state. */
function compress(state: Int32Array, block: Int32Array) {
  schedule.set(block);
  for (let i = 16; i < 64; i += 1) {
    const x = schedule[i - 15] as number;
    const y = schedule[i - 2] as number;
    const s0 = ((x >>> 7) | (x << 25)) ^ ((x >>> 18) | (x << 14)) ^ (x >>> 3);
    const s1 = ((y >>> 17) | (y << 15)) ^ ((y >>> 19) | (y << 13)) ^ (y >>> 10);
    schedule[i] = (schedule[i - 16] as number) + s0 + (schedule[i - 7] as number) + s1;
  }
  let [a, b, c, d, e, f, g, h] = state as unknown as Eight;
  for (let i = 0; i < 64; i += 1) {
    const s1 = ((e >>> 6) | (e << 26)) ^ ((e >>> 11) | (e << 21)) ^ ((e >>> 25) | (e << 7));
    const choice = (e & f) ^ (~e & g);
    const t1 = (h + s1 + choice + (roundConstants[i] as number) + (schedule[i] as number)) | 0;
    const s0 = ((a >>> 2) | (a << 30)) ^ ((a >>> 13) | (a << 19)) ^ ((a >>> 22) | (a << 10));
    const majority = (a & b) ^ (a & c) ^ (b & c);
    h = g;
    g = f;
    f = e;
    e = (d + t1) | 0;
    d = c;
    c = b;
    b = a;
    a = (t1 + s0 + majority) | 0;
  }
  const [a0, b0, c0, d0, e0, f0, g0, h0] = state as unknown as Eight;
  state[0] = a0 + a;
  state[1] = b0 + b;
  state[2] = c0 + c;
  state[3] = d0 + d;
  state[4] = e0 + e;
  state[5] = f0 + f;
  state[6] = g0 + g;
  state[7] = h0 + h;
}

/** Goes on from a state that has already taken in `taken` bytes, a multiple of 64. */
function finish(start: Int32Array, taken: number, bytes: Uint8Array): Int32Array {
  const state = start.slice();
  const padded = new Uint8Array(Math.ceil((bytes.length + 9) / 64) * 64);
  padded.set(bytes);
  padded[bytes.length] = 0x80;
  const view = new DataView(padded.buffer);
  const bits = (taken + bytes.length) * 8;
  view.setUint32(padded.length - 8, Math.floor(bits / 2 ** 32));
  view.setUint32(padded.length - 4, bits >>> 0);
  const block = new Int32Array(16);
  for (let offset = 0; offset < padded.length; offset += 64) {
    for (let i = 0; i < 16; i += 1) block[i] = view.getInt32(offset + i * 4);
    compress(state, block);
  }
  return state;
}

function toBytes(words: Int32Array): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(words.length * 4);
  const view = new DataView(bytes.buffer);
  words.forEach((word, index) => {
    view.setInt32(index * 4, word);
  });
  return bytes;
}

export function sha256(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  return toBytes(finish(initialState, 0, bytes));
}

/** The key's own blocks are taken in once, however many messages follow. */
function takeKey(key: Uint8Array) {
  const short = key.length > 64 ? sha256(key) : key;
  const stateAfter = (mask: number) => {
    const pad = new Uint8Array(64).fill(mask);
    short.forEach((byte, index) => {
      pad[index] = byte ^ mask;
    });
    const view = new DataView(pad.buffer);
    const state = initialState.slice();
    compress(
      state,
      Int32Array.from({ length: 16 }, (_, index) => view.getInt32(index * 4)),
    );
    return state;
  };
  return { inner: stateAfter(0x36), outer: stateAfter(0x5c) };
}

/** HMAC-SHA256 under one key. */
export function hmacSha256(key: Uint8Array): (message: Uint8Array) => Uint8Array<ArrayBuffer> {
  const { inner, outer } = takeKey(key);
  return (message) => toBytes(finish(outer, 64, toBytes(finish(inner, 64, message))));
}

export interface KeyStretching {
  password: Uint8Array;
  salt: Uint8Array;
  iterations: number;
  bytes: number;
}

/** PBKDF2 with HMAC-SHA256. */
export function pbkdf2Sha256({ password, salt, iterations, bytes }: KeyStretching): Uint8Array<ArrayBuffer> {
  const { inner, outer } = takeKey(password);
  const sign = hmacSha256(password);
  const result = new Uint8Array(bytes);
  // A digest of 32 bytes with what follows it as the last block after the key's: its end mark and the length of both.
  const message = new Int32Array(16);
  message[8] = 0x80 << 24;
  message[15] = (64 + 32) * 8;
  const state = new Int32Array(8);
  for (let block = 1, offset = 0; offset < bytes; block += 1, offset += 32) {
    const first = new Uint8Array(salt.length + 4);
    first.set(salt);
    new DataView(first.buffer).setUint32(salt.length, block);
    const last = new DataView(sign(first).buffer);
    for (let i = 0; i < 8; i += 1) message[i] = last.getInt32(i * 4);
    const sum = message.slice(0, 8);
    for (let round = 1; round < iterations; round += 1) {
      state.set(inner);
      compress(state, message);
      message.set(state);
      state.set(outer);
      compress(state, message);
      message.set(state);
      for (let i = 0; i < 8; i += 1) sum[i] = (sum[i] as number) ^ (state[i] as number);
    }
    result.set(toBytes(sum).subarray(0, bytes - offset), offset);
  }
  return result;
}
