import type { News } from '@/apps/korvel/offline/relay/takeNews';
import { takeNews } from '@/apps/korvel/offline/relay/takeNews';
import type { Heard } from '@/apps/korvel/offline/store/relayNews';
import { heardOf, type UpTo } from '@/apps/korvel/offline/store/relayNews';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { RelayKeys } from '@/apps/korvel/services/devices/relayKeys';
import { lan, type Neighbour, type Wire } from '@/platform/device/lan';
import { hmacSha256Hex, randomBytes, toHex } from '@/platform/values/crypto';
import { sealing } from '@/platform/values/sealing';
import { createTaskQueue } from '@/platform/values/taskQueue';
import {
  type Ack,
  encode,
  type HeardSoFar,
  type Hello,
  type Key,
  keyOf,
  type Message,
  type Telling,
  verify,
} from './lines';
import { type Known, nextBatch, rememberNews } from './nextBatch';
import { createStrangers } from './strangers';

// Every device listens and every device calls. Whoever finds another one of its branch talks to it directly: none is one that
// the others depend on.

const LOOK_EVERY_MS = 5000;
const SILENT_MS = 15_000;
const PROOF_MS = 5000;
/** Lines that wait for their turn: nobody who belongs here says so much before they have proved it. */
const MOST_UNHEARD = 50;
/** The other may forget that it was passed over so much, and then has it looked through once more. */
const PASSED_OVER = 200;

/** The cloud's word: resets and removals, as each device can check them with what only it and the cloud know. */
type Word = RelayKeys['word'];

interface Sealed extends News {
  resetEpoch: number;
  word?: Word;
}

interface Direction {
  key: Key;
  count: number;
}

interface End {
  wire: Wire;
  isCaller: boolean;
  isOpen: boolean;
  inTurn: ReturnType<typeof createTaskQueue>;
  unheard: number;
  peer?: { id: string; seat: string };
  /** The key that the two devices share, until there is one for each direction. */
  key?: Key;
  nonce: string;
  mine?: Direction;
  theirs?: Direction;
  isProved: boolean;
  isGreeted: boolean;
  wrong: number;
  heardAt: number;
  /** Up to which of this device's news the other has everything; and what is on its way to it. */
  upTo?: UpTo;
  onItsWay?: UpTo;
  /** The time of the cloud's last word that the other device has. */
  wordAt: number;
  known: Known;
}

export interface RelayTime {
  now(): number;
  /** Answers how to call it off. */
  later(ms: number, run: () => void): () => void;
}

export interface RelayNodeOptions {
  branch: BranchScope;
  /** Names the numbering of this device's news. */
  store: string;
  network: string;
  /** The others look for this device first. */
  isHost: boolean;
  keys: RelayKeys;
  time: RelayTime;
  random: () => number;
  epoch(): Promise<number>;
  /** Empties this device's copy of the branch. */
  purge(epoch: number): Promise<void>;
  /** There is a newer word of the cloud, which has to survive a restart. */
  onWord(word: Word): Promise<unknown>;
  /** The owner wants this device here no more. */
  onRemoved(): void;
  onPeers(count: number): void;
  onSearchError(message: string): void;
}

interface Spoken {
  at: number;
  resetEpoch: number;
  removed: readonly string[];
}

export function createRelayNode(options: RelayNodeOptions) {
  const { branch, store, time, random, network } = options;
  let keys = options.keys;
  let spoken: Spoken = { at: 0, resetEpoch: 0, removed: [] };
  let isOn = true;
  const ends = new Set<End>();
  const neighbours = new Map<string, Neighbour>();
  const strangers = createStrangers(time);
  let leave = () => {};
  let stopLooking = () => {};
  const isRemoved = (id: string) => spoken.removed.includes(id);

  const peers = () => new Set([...ends].flatMap(({ isProved, peer }) => (isProved && peer ? peer.id : [])));
  let told = 0;
  const tellPeers = () => {
    const count = peers().size;
    if (count !== told) options.onPeers(count);
    told = count;
  };

  /** The earlier of two devices works their key out; the later was given it by the cloud. Nobody can claim another seat. */
  async function keyWith(id: string, seat: string): Promise<Key | undefined> {
    const known = keys.others.find((other) => other.id === id);
    if (id === keys.id || isRemoved(id) || (known && known.seat !== seat)) return undefined;
    return keyOf(known?.key ?? (await hmacSha256Hex(keys.secret, `${id} ${seat}`)));
  }

  function open(wire: Wire, isCaller: boolean, peer?: End['peer'], key?: Key): End {
    const end: End = {
      wire,
      isCaller,
      peer,
      key,
      nonce: toHex(randomBytes(16)),
      known: new Set(),
      inTurn: createTaskQueue(),
      isOpen: true,
      isProved: false,
      isGreeted: false,
      unheard: 0,
      wrong: 0,
      wordAt: 0,
      heardAt: time.now(),
    };
    ends.add(end);
    wire.onClose(() => {
      end.isOpen = false;
      ends.delete(end);
      tellPeers();
    });
    wire.onLine((line) => {
      end.unheard += 1;
      if (!end.isProved && end.unheard > MOST_UNHEARD) return refuse(end);
      void end
        .inTurn(() => {
          end.unheard -= 1;
          return end.isOpen && isOn ? hear(end, line) : undefined;
        })
        // News that could not be stored was not confirmed: the next conversation brings it again.
        .catch(() => wire.close());
    });
    return end;
  }

  function refuse(end: End) {
    strangers.refuse(end.wire.address);
    end.wire.close();
  }

  async function begin(end: End, key: Key, nonce: string, session: string) {
    const directionOf = async (id = ''): Promise<Direction> => ({
      key: await keyOf(await hmacSha256Hex(key.secret, `${nonce} ${session} ${id}`)),
      count: 0,
    });
    end.mine = await directionOf(keys.id);
    end.theirs = await directionOf(end.peer?.id);
  }

  const sentAt = () => new Date(time.now()).toISOString();

  async function say(end: End) {
    if (!end.mine || !end.peer) return;
    const { store: theirStore, upTo } = await heardOf(branch, end.peer.id);
    end.mine.count += 1;
    const counted = { nonce: String(end.mine.count), sentAt: sentAt() };
    const heard: HeardSoFar = {
      kind: 'heard',
      ...counted,
      store: theirStore,
      upTo: [...upTo],
      word: spoken.at,
    };
    end.wire.send(await encode(heard, end.mine.key));
  }

  async function tell(end: End, { news, upTo }: { news: News; upTo: UpTo }, hasWord: boolean) {
    if (!end.mine) return;
    const sealed: Sealed = {
      resetEpoch: await options.epoch(),
      ...news,
      ...(hasWord && { word: keys.word }),
    };
    end.mine.count += 1;
    const { key, count } = end.mine;
    end.onItsWay = upTo;
    end.isGreeted = true;
    end.wordAt = Math.max(end.wordAt, spoken.at);
    const telling: Telling = {
      kind: 'projection',
      nonce: String(count),
      sentAt: sentAt(),
      store,
      upTo: [...upTo],
      sealed: await sealing.seal(JSON.stringify(sealed), key.secret, count),
    };
    end.wire.send(await encode(telling, key));
  }

  const nothing: News = { records: {}, removed: {} };

  /** One batch is on its way to each device: a slow one holds up nobody, and fills no memory. */
  async function feed(end: End): Promise<void> {
    for (const lane of [0, 1] as const) {
      for (;;) {
        if (!end.isOpen || !isOn || !end.isProved || !end.peer || !end.upTo || end.onItsWay) return;
        const { upTo, known, peer } = end;
        const hasWord = lane === 0 && spoken.at > end.wordAt;
        const batch = await nextBatch(branch, { seat: peer.seat, known, upTo }, lane, time.now());
        if (batch && 'dueAt' in batch && !hasWord) {
          time.later(batch.dueAt - time.now(), () => wake(end));
          break;
        }
        const next = batch && 'news' in batch ? batch : undefined;
        const isPassedOver = next?.isEmpty && next.upTo[lane] - upTo[lane] > PASSED_OVER;
        const isFirst = !end.isGreeted && lane === 0;
        if (hasWord || isFirst || isPassedOver || (next && !next.isEmpty)) {
          return tell(end, next ?? { news: nothing, upTo }, hasWord);
        }
        if (!next) break;
        end.upTo = next.upTo;
      }
    }
  }

  const wake = (end: End) => void end.inTurn(() => feed(end)).catch(() => end.wire.close());

  /** When the same devices have two connections, the one that the smaller id called stays. */
  function settleTwins(end: End): void {
    const twin = [...ends].find(
      (other) => other !== end && other.isProved && other.peer?.id === end.peer?.id,
    );
    if (!twin) return;
    const isKept = (one: End) => one.isCaller === keys.id < (one.peer?.id ?? '');
    (isKept(end) ? twin : end).wire.close();
  }

  async function believe(word: Word): Promise<void> {
    const own = word[keys.id];
    if (!own || (await hmacSha256Hex(keys.secret, own.text)) !== own.mac) return;
    const next: Spoken = JSON.parse(own.text);
    if (Number(next.at) <= spoken.at) return;
    spoken = { ...next, at: Number(next.at) };
    keys = { ...keys, word };
    if (isRemoved(keys.id)) {
      stop();
      options.onRemoved();
      return;
    }
    await options.onWord(word);
    for (const end of [...ends]) if (end.peer && isRemoved(end.peer.id)) end.wire.close();
    if (spoken.resetEpoch > (await options.epoch())) {
      await options.purge(spoken.resetEpoch);
      for (const end of [...ends]) end.wire.close();
    }
    for (const end of ends) wake(end);
  }

  async function takeTelling(end: End, { sealed, store: theirStore, upTo }: Telling) {
    if (!end.theirs || !end.peer) return;
    const told: Sealed = JSON.parse(await sealing.unseal(sealed, end.theirs.key.secret, end.theirs.count));
    const epoch = await options.epoch();
    if (told.word) await believe(told.word);
    // One of the two was reset and the other does not know it yet: nothing is confirmed, and the next conversation begins with
    // the cloud's word.
    if (!isOn || epoch !== (await options.epoch()) || told.resetEpoch > epoch) return end.wire.close();
    if (told.resetEpoch < epoch) return;
    rememberNews(told, end.known);
    const heard: Heard = { store: theirStore, upTo };
    await takeNews(branch, told, { from: end.peer, heard, epoch, waitMs: 500 + random() * 1500 });
    await say(end);
    await feed(end);
  }

  function takeHeard(end: End, heard: HeardSoFar) {
    end.wordAt = Math.max(end.wordAt, heard.word);
    const upTo: UpTo = heard.store === store ? heard.upTo : [0, 0];
    if (!end.upTo || end.onItsWay?.every((sent, lane) => (upTo[lane] ?? 0) >= sent)) {
      end.upTo = upTo;
      end.onItsWay = undefined;
    }
    return feed(end);
  }

  async function takeHello(end: End, { from, seat, nonce }: Hello) {
    const key = await keyWith(from, seat);
    if (end.theirs || end.isCaller || !key) return;
    end.peer = { id: from, seat };
    const session = toHex(randomBytes(16));
    await begin(end, key, nonce, session);
    const ack: Ack = { kind: 'ack', nonce, sentAt: sentAt(), session };
    end.wire.send(await encode(ack, key));
  }

  const keyFor = (end: End) => async (message: Message) => {
    if (message.kind === 'hello') return keyWith(String(message.from), String(message.seat));
    return message.kind === 'ack' ? end.key : end.theirs?.key;
  };

  async function hear(end: End, line: string): Promise<void> {
    const message = await verify(line, keyFor(end));
    if (!message) {
      end.wrong += 1;
      return end.wrong >= 20 ? refuse(end) : undefined;
    }
    if (message.kind === 'hello') return takeHello(end, message);
    if (message.kind === 'ack') {
      if (message.nonce !== end.nonce || end.theirs || !end.key) return;
      await begin(end, end.key, end.nonce, message.session);
      end.heardAt = time.now();
      return say(end);
    }
    if (!end.theirs) return;
    const number = Number(message.nonce);
    // A repeat changes nothing. Where something is missing, the next conversation goes on from what was heard.
    if (number <= end.theirs.count) return;
    if (number > end.theirs.count + 1) return end.wire.close();
    end.theirs.count = number;
    end.heardAt = time.now();
    if (!end.isProved) {
      end.isProved = true;
      end.wire.trust();
      strangers.forgive(end.wire.address);
      settleTwins(end);
      tellPeers();
      if (!end.isOpen) return;
      if (!end.isCaller) await say(end);
    }
    return message.kind === 'heard' ? takeHeard(end, message) : takeTelling(end, message);
  }

  const calling = new Set<string>();

  async function callOne(neighbour: Neighbour): Promise<void> {
    const { id, seat } = neighbour;
    const isThere = () => [...ends].some(({ peer }) => peer?.id === id);
    if (!isOn || id === keys.id || calling.has(id) || isThere()) return;
    calling.add(id);
    try {
      const key = await keyWith(id, seat);
      if (!key) return;
      const wire = await lan.call(neighbour);
      if (!isOn || isThere()) return wire.close();
      const end = open(wire, true, { id, seat }, key);
      const hello: Hello = {
        kind: 'hello',
        nonce: end.nonce,
        sentAt: sentAt(),
        from: keys.id,
        seat: keys.seat,
      };
      wire.send(await encode(hello, key));
    } catch {
      // That device was switched off, or has moved: it is found again.
    } finally {
      calling.delete(id);
    }
  }

  /** Looks for others, also where somebody was last reached: cheap routers lose announcements. */
  function look(): void {
    if (!isOn) return;
    for (const end of [...ends]) {
      if (time.now() - end.heardAt > (end.isProved ? SILENT_MS : PROOF_MS)) end.wire.close();
      else if (end.isProved) void end.inTurn(() => say(end)).catch(() => end.wire.close());
    }
    for (const neighbour of neighbours.values()) void callOne(neighbour);
    stopLooking = time.later(LOOK_EVERY_MS, look);
  }

  function stop(): void {
    isOn = false;
    stopLooking();
    leave();
    for (const end of [...ends]) end.wire.close();
  }

  return {
    async start(): Promise<void> {
      await believe(keys.word);
      const left = await lan.join(
        { network, id: keys.id, seat: keys.seat, mustBeCalled: options.isHost },
        {
          onWire(wire) {
            const hasStranger = [...ends].some(
              (end) => !end.isCaller && !end.isProved && end.wire.address === wire.address,
            );
            if (!isOn || hasStranger || !strangers.mayTry(wire.address)) wire.close();
            else open(wire, false);
          },
          onFound(neighbour) {
            neighbours.set(neighbour.id, neighbour);
            void callOne(neighbour);
          },
          onSearchError: options.onSearchError,
        },
      );
      if (isOn) leave = left;
      else left();
      look();
    },
    stop,
    /** Something was stored. */
    wake: () => ends.forEach(wake),
    /** Looks for others at once, after the phone lay in a pocket. */
    look: () => {
      stopLooking();
      look();
    },
    /** The cloud has said who belongs here by now. */
    async learn(next: RelayKeys): Promise<void> {
      keys = { ...next, word: keys.word };
      await believe(next.word);
    },
    id: keys.id,
    store,
    peers: () => peers().size,
  };
}

export type RelayNode = ReturnType<typeof createRelayNode>;
