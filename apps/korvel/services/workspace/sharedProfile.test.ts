import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import {
  applySave,
  markSent,
  type SharedProfile,
  type StoredProfile,
  takeInCloudCopy,
  unsentSettings,
  withLostSettings,
  withProfileDefaults,
  withSettings,
} from './sharedProfile';

const newDevice = (): StoredProfile => withProfileDefaults({ businessId: 'b', businessName: 'Korvel' });
const at = (minute: number) => new Date(Date.UTC(2026, 0, 5, 8, minute)).toISOString();
const save = (device: StoredProfile, minute: number, patch: Partial<BusinessProfile>) =>
  applySave(device, patch, at(minute));

/** One upload: the device takes in the cloud's copy and writes what it has to add. */
function sync(device: StoredProfile, cloud: SharedProfile): [StoredProfile, SharedProfile] {
  const merged = takeInCloudCopy(device, cloud);
  const fields = unsentSettings(merged);
  if (fields.length === 0) return [merged, cloud];
  const sent = withSettings(cloud, merged, fields);
  return [markSent(merged, merged, fields, sent), sent];
}

/** Two devices of a café that both know its settings. */
function syncedPair(settings: Partial<BusinessProfile>) {
  const [counter, cloud] = sync(save(newDevice(), 0, settings), {});
  const [office] = sync(newDevice(), cloud);
  return { counter, office, cloud };
}

test('two settings saved at the same moment on two devices both survive, whoever is first', () => {
  const { counter, office, cloud } = syncedPair({ businessName: 'Kape', taxRate: 12, receiptTitle: 'OR' });
  const taxSaved = save(counter, 5, { taxRate: 0 });
  const chargeSaved = save(office, 5, { serviceChargeEnabled: true });
  for (const [first, second] of [
    [taxSaved, chargeSaved],
    [chargeSaved, taxSaved],
  ] as const) {
    const [, once] = sync(first, cloud);
    const [late, twice] = sync(second, once);
    const [early] = sync(first, twice);
    for (const device of [late, early]) {
      expect(device).toMatchObject({ taxRate: 0, serviceChargeEnabled: true, businessName: 'Kape' });
      expect(unsentSettings(device)).toEqual([]);
    }
  }
});

test('settings that a restored cloud has lost come back from whoever saw the newest, and give way to what was saved since', () => {
  const { counter, office, cloud: yesterday } = syncedPair({ businessName: 'Kape', taxRate: 12 });
  const [newer, today] = sync(save(counter, 5, { taxRate: 0, receiptTitle: 'OR' }), yesterday);
  const [older, seen] = sync(office, today);
  const [newest, last] = sync(save(newer, 7, { taxRate: 3 }), seen);
  const bringBack = (device: StoredProfile, cloud: SharedProfile) =>
    sync(withLostSettings(device, cloud), cloud);
  for (const devices of [
    [older, newest],
    [newest, older],
  ]) {
    const after = devices.reduce((cloud, device) => bringBack(device, cloud)[1], yesterday);
    expect(after).toEqual(last);
  }
  const [, changed] = sync(save(sync(newDevice(), yesterday)[0], 9, { taxRate: 8 }), yesterday);
  expect(bringBack(newest, changed)[0]).toMatchObject({ taxRate: 8 });
});

test('a phone whose clock is behind changes a setting: a tablet that comes back later takes no restored cloud from it', () => {
  const { counter, office, cloud } = syncedPair({ taxRate: 12 });
  const [tablet, today] = sync(save(counter, 30, { taxRate: 3 }), cloud);
  const [, changed] = sync(save(sync(office, today)[0], 5, { taxRate: 8 }), today);
  expect(sync(withLostSettings(tablet, changed), changed)).toEqual([
    expect.objectContaining({ taxRate: 8 }),
    changed,
  ]);
});

test('a device that never saw the cloud publishes only what its save changed', () => {
  const cloud = { businessName: 'Kape', taxEnabled: true, serviceChargeRate: 5, cloudUpdatedAt: at(30) };
  const [device, published] = sync(save(newDevice(), 10, { receiptTitle: 'INVOICE' }), cloud);
  expect(published).toEqual({ ...cloud, receiptTitle: 'INVOICE' });
  expect(device).toMatchObject({ businessName: 'Kape', taxEnabled: true, serviceChargeRate: 5 });
});

test('of two changes to the same setting the later one stays', () => {
  const { counter, office, cloud } = syncedPair({ taxRate: 12 });
  const [, newer] = sync(save(office, 9, { taxRate: 8 }), cloud);
  const [older, afterOlder] = sync(save(counter, 3, { taxRate: 5 }), newer);
  expect([older.taxRate, afterOlder.taxRate]).toEqual([8, 8]);
  const [, afterNewest] = sync(save(counter, 12, { taxRate: 5 }), newer);
  expect(afterNewest.taxRate).toBe(5);
});

test('maps by branch are merged entry by entry', () => {
  const { counter, office, cloud } = syncedPair({
    branchPricingModes: { a: 'main_branch', b: 'main_branch' },
  });
  const [, once] = sync(
    save(counter, 5, { branchPricingModes: { a: 'own_branch', b: 'main_branch' } }),
    cloud,
  );
  const [, twice] = sync(
    save(office, 5, { branchPricingModes: { a: 'main_branch', b: 'own_branch' } }),
    once,
  );
  expect(twice.branchPricingModes).toEqual({ a: 'own_branch', b: 'own_branch' });
});

test('a setting taken away here goes away everywhere', () => {
  const { counter, office, cloud } = syncedPair({ logoUrl: 'https://cdn.example/logo.png' });
  const [, without] = sync(save(counter, 5, { logoUrl: undefined }), cloud);
  const [device] = sync(office, without);
  expect(without).not.toHaveProperty('logoUrl');
  expect(device).not.toHaveProperty('logoUrl');
});

test('what is saved during an upload waits for the next one', () => {
  const sending = takeInCloudCopy(save(newDevice(), 1, { taxRate: 5, phone: '0917' }), {});
  const meanwhile = save(sending, 2, { taxRate: 6 });
  const fields = unsentSettings(sending);
  const sent = withSettings({}, sending, fields);
  expect(unsentSettings(markSent(meanwhile, sending, fields, sent))).toEqual(['taxRate']);
});

test('a profile from before this memory wins only over an older copy in the cloud', () => {
  const old = withProfileDefaults({
    businessId: 'b',
    businessName: 'Sari',
    taxRate: 3,
    cloudUpdatedAt: at(10),
  });
  expect(takeInCloudCopy(old, { taxRate: 8, cloudUpdatedAt: at(5) }).taxRate).toBe(3);
  expect(takeInCloudCopy(old, { taxRate: 8, cloudUpdatedAt: at(10) }).taxRate).toBe(8);
});
