import { DeviceEventEmitter, NativeModules } from 'react-native';
import { createNativeSockets } from '@/platform/testing/nativeSockets';
import type { Wire } from './lan.types';

/** Announcements of a phone come back to it, too. */
const names = {
  addListener() {},
  removeListeners() {},
  scan() {},
  stop() {},
  unregisterService() {},
  registerService(
    _type: string,
    _protocol: string,
    _domain: string,
    name: string,
    port: number,
    txt: object,
  ) {
    // The device's own announcement, with its own id in d: the search must leave it out.
    DeviceEventEmitter.emit('RNZeroconfResolved', { name, port, txt, addresses: ['fe80::1', '127.0.0.1'] });
    const other = { ...txt, d: 'kitchen' };
    DeviceEventEmitter.emit('RNZeroconfResolved', {
      name: 'b',
      port,
      txt: other,
      addresses: ['fe80::1', '127.0.0.1'],
    });
    // The same id under another network name, and therefore no neighbour either.
    const neighbour = { ...other, n: 'another shop' };
    DeviceEventEmitter.emit('RNZeroconfResolved', {
      name: 'c',
      port,
      txt: neighbour,
      addresses: ['127.0.0.1'],
    });
  },
};

test('a phone finds others of its own branch, and long lines go both ways whole until one hangs up', async () => {
  Object.assign(NativeModules, {
    TcpSockets: createNativeSockets((event, value) => DeviceEventEmitter.emit(event, value)),
    RNZeroconf: names,
  });
  // The phone's own file, and not what stands in for it in other tests.
  const { lan }: typeof import('./lan') = require('./lan');
  const found: string[] = [];
  const heard: string[] = [];
  let called: Wire | undefined;
  const leave = await lan.join(
    { network: 'shop', id: 'counter', seat: 'owner_pos', mustBeCalled: true },
    {
      onWire(wire) {
        called = wire;
        wire.trust();
        wire.onLine((line) => {
          heard.push(line);
          wire.send(`again ${line}`);
        });
      },
      onFound: ({ id }) => found.push(id),
      onSearchError: (message) => found.push(message),
    },
  );
  // Three announcements came and one is left: the first has the device's own id, the third another
  // network.
  expect(found).toEqual(['kitchen']);
  const wire = await lan.call({ id: 'kitchen', seat: 'kitchen_display', address: '127.0.0.1', port: 35671 });
  wire.trust();
  // The second line is far over the 4000 characters a stranger may send, so it gets through only
  // because both ends have called trust.
  const lines = ['hello', 'x'.repeat(150_000)];
  const answered = new Promise<string[]>((resolve) => {
    const answers: string[] = [];
    wire.onLine((line) => {
      answers.push(line);
      if (answers.length === lines.length) resolve(answers);
    });
  });
  for (const line of lines) wire.send(line);
  expect(await answered).toEqual(lines.map((line) => `again ${line}`));
  expect(heard).toEqual(lines);
  const ended = new Promise<void>((resolve) => wire.onClose(resolve));
  // The called end hangs up, and the caller must hear of it.
  called?.close();
  await ended;
  leave();
});
