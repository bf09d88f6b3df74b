import { testImages } from '@/platform/testing/images';
import { optimizeImageAsset } from './optimizeImageAsset';
import { performanceCacheRegistry } from './performanceCacheRegistry';
import { performanceWorkScheduler } from './performanceWorkScheduler';
import { scheduleNonUrgentWork } from './scheduleNonUrgentWork';

test('heavy work runs one piece at a time, and a failure holds up nothing', async () => {
  const seen: string[] = [];
  const work = (name: string, fails = false) =>
    performanceWorkScheduler.runSerialized(name, async () => {
      seen.push(`${name} starts`);
      await new Promise((resolve) => setTimeout(resolve, 5));
      seen.push(`${name} ends`);
      if (fails) throw new Error(name);
      return name;
    });
  const results = await Promise.allSettled([work('a', true), work('b'), work('c')]);
  expect(seen).toEqual(['a starts', 'a ends', 'b starts', 'b ends', 'c starts', 'c ends']);
  expect(results.map(({ status }) => status)).toEqual(['rejected', 'fulfilled', 'fulfilled']);
});

test('work that is cancelled before its time never runs', async () => {
  jest.useFakeTimers();
  const [kept, cancelled] = [jest.fn(), jest.fn()];
  scheduleNonUrgentWork(kept, 100);
  const cancel = scheduleNonUrgentWork(cancelled, 100);
  await jest.advanceTimersByTimeAsync(99);
  expect(kept).not.toHaveBeenCalled();
  cancel();
  await jest.advanceTimersByTimeAsync(1000);
  jest.useRealTimers();
  expect(kept).toHaveBeenCalledTimes(1);
  expect(cancelled).not.toHaveBeenCalled();
});

test('the last release under a name counts, and one that fails stops no other', async () => {
  const [first, second, other] = [jest.fn(), jest.fn(), jest.fn()];
  const forgetFirst = performanceCacheRegistry.register('snapshots', first);
  performanceCacheRegistry.register('snapshots', second);
  forgetFirst();
  performanceCacheRegistry.register('broken', () => {
    throw new Error('gone');
  });
  performanceCacheRegistry.register('other', other);
  await performanceCacheRegistry.releaseAll();
  expect([first, second, other].map((release) => release.mock.calls.length)).toEqual([0, 1, 1]);
});

const small = (uri: string, format: string, quality: number, resize?: object) => ({
  uri,
  format,
  quality,
  resize,
});
const first = expect.stringMatching(/picture-1/);

test.each([
  ['product', undefined, 4000, 3000, [{ width: 1024 }, 'jpeg', 0.78], { width: 160 }],
  ['product', undefined, 300, 200, [undefined, 'jpeg', 0.78], { width: 160 }],
  ['employee', undefined, 1000, 2000, [{ height: 512 }, 'jpeg', 0.8], { height: 128 }],
  ['document', 'image/PNG', 900, 900, [undefined, 'png', 0.82], null],
  ['logo', 'image/jpeg', 3200, 800, [{ width: 1600 }, 'png', 1], null],
] as const)(
  'a %s (%s) of %d × %d is stored small',
  async (kind, mimeType, width, height, main, thumbnail) => {
    testImages.add('photo', { width, height });
    const { primaryUri, thumbnailUri } = await optimizeImageAsset({ uri: 'photo', kind, mimeType });
    const [resize, format, quality] = main;
    expect(testImages.transforms()).toEqual([
      small('photo', format, quality, resize),
      ...(thumbnail ? [{ ...small(first, 'jpeg', 0.72, thumbnail), embed: true }] : []),
    ]);
    expect(primaryUri).toEqual(first);
    expect(thumbnailUri === primaryUri).toBe(thumbnail === null);
  },
);

test('a picture whose size cannot be read keeps its size; an inlined one is left alone', async () => {
  await optimizeImageAsset({ uri: 'unreadable', kind: 'signature' });
  const inlined = 'data:image/png;base64,AA==';
  expect(await optimizeImageAsset({ uri: inlined, kind: 'product' })).toEqual({
    primaryUri: inlined,
    thumbnailUri: inlined,
  });
  expect(testImages.transforms()).toEqual([small('unreadable', 'png', 1)]);
});
