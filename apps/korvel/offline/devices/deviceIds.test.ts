import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secureStore } from '@/platform/storage/secureStore';
import { resolveInstallationId } from './installationId';

const lost = new Error('unreadable');

test.each<[string, string | null | Error, string | null | Error, string, [string | null, string | null]]>([
  ['nothing stored', null, null, 'new', ['new', 'new']],
  ['two ids', 'old', 'other', 'old', ['old', 'old']],
  ['only the durable one', null, 'old', 'old', ['old', 'old']],
  ['the durable one unreadable', 'old', lost, 'old', ['old', 'old']],
  ['the only id unreadable: it is not written over', lost, null, 'new', [null, 'new']],
])('installation id, %s', async (_name, legacy, durable, answer, stored) => {
  const places = { legacy, durable };
  const written: [string | null, string | null] = [
    typeof legacy === 'string' ? legacy : null,
    typeof durable === 'string' ? durable : null,
  ];
  const read = async (value: string | null | Error) => {
    if (value instanceof Error) throw value;
    return value;
  };
  const id = await resolveInstallationId({
    readLegacy: () => read(places.legacy),
    readDurable: () => read(places.durable),
    writeLegacy: async (value) => {
      written[0] = value;
    },
    writeDurable: async (value) => {
      written[1] = value;
    },
    generate: () => 'new',
  });
  expect([id, written]).toEqual([answer, stored]);
});

test('a device has one id, and keeps it when either store is emptied', async () => {
  const start = () => {
    let id: Promise<string> | undefined;
    jest.isolateModules(() => {
      id = require('./deviceId').getOrCreateDeviceId();
    });
    return id;
  };
  jest.doMock('@/platform/storage/keyValueStore', () => ({ keyValueStore }));
  jest.doMock('@/platform/storage/secureStore', () => ({ secureStore }));
  // Two tabs on the first day.
  const [id, other] = await Promise.all([start(), start()]);
  expect(other).toBe(id);
  expect(id).toMatch(/^inst-[0-9a-f-]{36}$/);
  await keyValueStore.removeItem('korvel.deviceId');
  expect(await start()).toBe(id);
  await secureStore.removeItem('korvel.deviceId');
  expect(await start()).toBe(id);
});
