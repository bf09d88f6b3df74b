import { testNetwork } from '@/platform/testing/network';
import { branchContact, noteContact } from './branchContact';

test('contact is lost from the first break on until network and line both stand again', async () => {
  const told: Array<string | undefined> = [];
  const stop = branchContact.subscribe(() => told.push(branchContact.lostSince()));
  const settled = () => new Promise((resolve) => setTimeout(resolve, 20));
  await settled();
  testNetwork.set({ isConnected: false, isInternetReachable: false });
  await settled();
  const since = branchContact.lostSince();
  expect(since).toBeDefined();
  noteContact('line', false);
  testNetwork.set({ isConnected: true, isInternetReachable: true });
  await settled();
  expect(branchContact.lostSince()).toBe(since);
  noteContact('line', true);
  await settled();
  expect(told).toEqual([since, undefined]);
  stop();
});
