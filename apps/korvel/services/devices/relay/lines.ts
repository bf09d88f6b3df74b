import { hmacSha256Hex, sha256Hex } from '@/platform/values/crypto';

// Each line is JSON whose last members say by which key it is signed, and how.

export interface Key {
  /** Tells which key it is, and nothing of it. */
  id: string;
  secret: string;
}

export const keyOf = async (secret: string): Promise<Key> => ({
  id: (await sha256Hex(`credential:${secret}`)).slice(0, 32),
  secret,
});

interface Said {
  nonce: string;
  /** The time of sending, for whoever reads a record of it: times decide nothing. */
  sentAt: string;
}

/** Who calls. */
export interface Hello extends Said {
  kind: 'hello';
  from: string;
  seat: string;
}
/** Answers a hello, with its nonce. From here on both count their lines: 1, 2, 3. */
export interface Ack extends Said {
  kind: 'ack';
  session: string;
}
/** How far the sender has heard of the other's store, and when the cloud last gave its word. */
export interface HeardSoFar extends Said {
  kind: 'heard';
  store: string;
  upTo: [number, number];
  word: number;
}
export interface Telling extends Said {
  kind: 'projection';
  store: string;
  upTo: [number, number];
  sealed: string;
}
export type Message = Hello | Ack | HeardSoFar | Telling;

export async function encode(message: Message, key: Key): Promise<string> {
  const body = JSON.stringify({ v: 1, ...message, keyId: key.id });
  return `${body.slice(0, -1)},"mac":"${await hmacSha256Hex(key.secret, body)}"}`;
}

function isSame(one: string, other: string): boolean {
  let difference = one.length ^ other.length;
  for (let place = 0; place < one.length; place += 1) {
    difference |= one.charCodeAt(place) ^ other.charCodeAt(place);
  }
  return difference === 0;
}

const MAC = /^[0-9a-f]{64}$/;

function read(line: string): (Message & { v: number; keyId: string; mac: string }) | undefined {
  try {
    const message = JSON.parse(line);
    const isWhole = message?.v === 1 && message.kind && message.nonce && message.keyId;
    return isWhole && typeof message.mac === 'string' && MAC.test(message.mac) ? message : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Reads a message whose sender has the key. The signature is cut off the text itself: reading and writing it
 * again would move members whose names are numbers.
 */
export async function verify(
  line: string,
  keyFor: (message: Message) => Promise<Key | undefined>,
): Promise<Message | undefined> {
  const message = read(line);
  if (!message) return undefined;
  const end = `,"mac":"${message.mac}"}`;
  if (!line.endsWith(end)) return undefined;
  const key = await keyFor(message);
  if (!key || key.id !== message.keyId) return undefined;
  const mac = await hmacSha256Hex(key.secret, `${line.slice(0, -end.length)}}`);
  return isSame(mac, message.mac) ? message : undefined;
}
