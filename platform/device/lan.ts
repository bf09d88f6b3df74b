/*
 * Connects devices of one local network over TCP, on a fixed port, with lines of text that end in
 * a newline. Joining opens a server first, then announces this device and scans for others;
 * whoever is found can be called, and the calling and the called side get the same kind of wire.
 * Each socket feeds a line reader, which hands whole lines to ears that keep them until somebody
 * listens.
 */
import { NativeModules } from 'react-native';
import type Socket from 'react-native-tcp-socket/lib/types/Socket';
import { withinTime } from '@/platform/values/withinTime';
import type { Lan, LanEvents, OwnPlace, Wire } from './lan.types';
import { createEars, createLineReader } from './lanLines';

export type { Lan, Neighbour, Wire } from './lan.types';

const PORT = 35671;
const SERVICE = ['korvel-pos', 'tcp', 'local.'] as const;
const IMPLEMENTATION = 'DNSSD';
const OPENING_MS = 6000;
const IPV4 = /^\d{1,3}(\.\d{1,3}){3}$/;

// Both packages look for their native half as soon as they are loaded: a build without it must start all the same.
// Written for `require`, the sockets come with or without a default, as the bundler likes.
async function loadSockets(): Promise<typeof import('react-native-tcp-socket')['default']> {
  const loaded = await import('react-native-tcp-socket');
  return loaded.default ?? loaded;
}

function wireOf(socket: Socket): Wire {
  const lines = createEars<string>();
  const ends = createEars<void>();
  // Past the reader's limit, 4000 characters until trust is called, the socket is destroyed.
  const reader = createLineReader(lines.tell, () => socket.destroy());
  socket.setEncoding('utf8');
  socket.setNoDelay(true);
  socket.setKeepAlive(true);
  socket.on('data', (data) => reader.read(String(data)));
  // The end follows.
  socket.on('error', () => undefined);
  socket.on('close', () => ends.tell());
  return {
    address: socket.remoteAddress ?? '',
    send(line) {
      // A line sent after the end is dropped without an error. The other end cuts at the newline,
      // so a line with one inside would arrive as two.
      if (!socket.destroyed) socket.write(`${line}\n`);
    },
    onLine: lines.listen,
    onClose: ends.listen,
    trust: reader.trust,
    close: () => void socket.destroy(),
  };
}

async function listen(onWire: LanEvents['onWire']): Promise<() => void> {
  const server = (await loadSockets()).createServer((socket) => onWire(wireOf(socket)));
  // Whichever comes first settles it: an error, or the server listening.
  const opened = new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen({ port: PORT, host: '0.0.0.0', reuseAddress: true }, resolve);
  });
  try {
    await withinTime(opened, OPENING_MS, 'Timed out opening the local relay.');
  } catch (error) {
    // Without this, a server that opens after the time is up would go on holding the port.
    server.close();
    throw error;
  }
  return () => void server.close();
}

async function search({ network, id, seat }: OwnPlace, { onFound, onSearchError }: LanEvents) {
  const { default: Zeroconf } = await import('react-native-zeroconf');
  const names = new Zeroconf();
  // Each device announces itself, and no two of a network may have one name.
  const own = `Korvel-${network}-${id.slice(0, 8)}`;
  names.on('error', ({ message }) => onSearchError(message));
  names.on('resolved', ({ txt = {}, addresses = [], port }) => {
    const address = addresses.find((each) => IPV4.test(each));
    // A device hears its own announcement too, and drops it by its id.
    if (txt.n !== network || !txt.d || !txt.s || txt.d === id || !address || !port) return;
    onFound({ id: txt.d, seat: txt.s, address, port });
  });
  names.publishService(...SERVICE, own, PORT, { n: network, v: '1', d: id, s: seat }, IMPLEMENTATION);
  names.scan(...SERVICE, IMPLEMENTATION);
  return () => {
    names.unpublishService(own, IMPLEMENTATION);
    names.stop(IMPLEMENTATION);
    names.removeDeviceListeners();
  };
}

export const lan: Lan = {
  isAvailable: () => Boolean(NativeModules.TcpSockets && NativeModules.RNZeroconf),

  async join(own, events) {
    // Without a server this device can still call others, so the failure counts only where it must
    // be called. Otherwise leaving has nothing to close.
    const stopListening = await listen(events.onWire).catch((error) => {
      if (own.mustBeCalled) throw error;
      return () => undefined;
    });
    // A failed search does not fail join: an open server stays open, and the message goes to
    // onSearchError.
    const stopSearching = await search(own, events).catch((error: Error) => {
      events.onSearchError(error.message);
      return () => undefined;
    });
    return () => {
      stopSearching();
      stopListening();
    };
  },

  async call({ address: host, port }) {
    const sockets = await loadSockets();
    return new Promise((resolve, reject) => {
      const where = { host, port, interface: 'wifi', reuseAddress: true, connectTimeout: 5000 } as const;
      const socket = sockets.createConnection(where, () => resolve(wireOf(socket)));
      // An error after the connection has opened changes nothing here, as the promise is settled
      // by then.
      socket.once('error', reject);
    });
  },
};
