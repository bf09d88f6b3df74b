import { testOrientation } from '@/platform/testing/orientation';
import { orientationPreferenceService } from './orientationPreferenceService';

const settle = () => jest.advanceTimersByTimeAsync(0);

beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
});

test('the latest request that is still held counts', async () => {
  const releasePortrait = orientationPreferenceService.request('portrait');
  await settle();
  const releaseFree = orientationPreferenceService.request('free');
  await settle();
  releaseFree();
  releaseFree();
  await settle();
  const releaseLandscape = orientationPreferenceService.request('landscape');
  await settle();
  releasePortrait();
  await settle();
  releaseLandscape();
  await settle();
  expect(testOrientation.locks()).toEqual(['portrait', 'default', 'portrait', 'landscape', 'default']);
});

test('a burst during a slow lock ends with one more, and a lock that hangs is given up', async () => {
  testOrientation.answerWith(() => new Promise(() => {}));
  const releases = [orientationPreferenceService.request('portrait')];
  await settle();
  testOrientation.answerWith(async () => {});
  releases.push(
    orientationPreferenceService.request('free'),
    orientationPreferenceService.request('landscape'),
  );
  await jest.advanceTimersByTimeAsync(1199);
  expect(testOrientation.locks()).toEqual(['portrait']);
  await jest.advanceTimersByTimeAsync(1);
  expect(testOrientation.locks()).toEqual(['portrait', 'landscape']);
  for (const release of releases) release();
  await settle();
  expect(testOrientation.locks().at(-1)).toBe('default');
});
