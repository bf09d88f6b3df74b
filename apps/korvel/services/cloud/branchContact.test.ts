import { keyValueStore } from '@/platform/storage/keyValueStore';
import { testNetwork } from '@/platform/testing/network';
import { branchContact, noteContact } from './branchContact';

const settled = () => new Promise((resolve) => setTimeout(resolve, 20));

test('contact is lost from the first break on until network and line both stand again', async () => {
  // The break began before the page was loaded anew. A network alone proves nothing.
  const before = '2026-12-25T05:48:00.000Z';
  await keyValueStore.setItem('korvel.contactLost.v1', JSON.stringify({ since: before }));
  const told: Array<string | undefined> = [];
  const stop = branchContact.subscribe(() => told.push(branchContact.lostSince()));
  await settled();
  expect(branchContact.lostSince()).toBe(before);
  noteContact('line', true);
  await settled();
  expect(branchContact.lostSince()).toBeUndefined();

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
  expect(told).toEqual([before, undefined, since, undefined]);
  stop();
});
