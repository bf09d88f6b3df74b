/*
 * Checks that restoring over a setting whose stored text was cut short brings back the value of
 * the backup and keeps the broken text under a key of its own.
 */
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { copyValues, valuesAfterRestore } from './backupValues';

test('what is left of a damaged setting is put aside before a restore writes over it', async () => {
  const key = 'korvel.ownerPinPolicy.v1';
  await keyValueStore.setItem(key, '{"voids":false}');
  const backup = await copyValues('b1');
  await keyValueStore.setItem(key, '{"voids":fal');
  const { set } = await valuesAfterRestore({ businessId: 'b1', branchIds: [], ...backup });
  expect(set).toContainEqual([key, '{"voids":false}']);
  expect(set).toContainEqual([`korvel.damaged:${key}`, '{"voids":fal']);
});
