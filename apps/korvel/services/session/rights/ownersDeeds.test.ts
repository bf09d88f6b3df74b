import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { applyRestore, type OpenedBackup } from '@/apps/korvel/services/backup/applyRestore';
import { saveBackupFile } from '@/apps/korvel/services/backup/createBackup';
import { saveDiscountPolicy } from '@/apps/korvel/services/pos/discounts/largeDiscountPolicy';
import { connectGoogleDrive, revokeGDriveAccess } from '@/apps/korvel/services/printing/google/googleAccount';
import { plenboGoogleDriveAuth } from '@/apps/korvel/services/quotations/drive/plenboGoogleDriveAuth';
import { openNewBusiness } from '@/apps/korvel/services/session/setup/ownerOnboarding';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { saveBusinessSettings } from '@/apps/korvel/services/settings/businessSettings';
import { setInventoryResetPin } from '@/apps/korvel/services/settings/inventoryResetPinService';
import { setOwnerPinRequirement } from '@/apps/korvel/services/settings/ownerPinPolicy';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { cashierViewModeService } from './cashierViewModeService';
import { askOwnerWith } from './ownersDeeds';

const owner: KorvelSession = { userId: 'nena', businessId: 'cafe', branchId: 'main', role: 'owner' };
const change = { action: 'branch_settings_changed', title: 'Blind remittance disabled' };

const deeds: ReadonlyArray<[string, () => Promise<unknown>]> = [
  ['restore', () => applyRestore({} as OpenedBackup, { deviceMode: 'replace_pos' })],
  ['backup_file', () => saveBackupFile()],
  [
    'google_drive',
    async () => Promise.reject(new Error(((await connectGoogleDrive()) as { reason: string }).reason)),
  ],
  ['google_drive_off', () => revokeGDriveAccess()],
  ['google_drive_off', () => plenboGoogleDriveAuth.disconnect()],
  ['reset_pin', () => setInventoryResetPin('97531')],
  ['fewer_checks', () => setOwnerPinRequirement('voids', false)],
  [
    'fewer_checks',
    () => saveBusinessSettings({ blindRemittanceEnabled: false }, change, ['settings.manage']),
  ],
  ['fewer_checks', () => saveDiscountPolicy(owner, { percentThreshold: 99 }, owner)],
  ['fewer_checks', () => saveDiscountPolicy(owner, { mode: 'peso' }, owner)],
];

test('staff to whom the owner left the settings do none of these without her PIN', async () => {
  buildSettings.googleClientIds.web = 'client';
  await enterWorkplace(owner);
  await cashierViewModeService.updatePolicy({ settings: true });
  await cashierViewModeService.enter(owner);
  for (const [, act] of deeds) await expect(act()).rejects.toThrow('Return to Owner View first');
  const ask = jest.fn(async () => 'declined' as const);
  const stop = askOwnerWith(ask);
  for (const [, act] of deeds) await expect(act()).rejects.toThrow('This takes the Owner PIN.');
  expect(ask.mock.calls).toEqual(deeds.map(([deed]) => [deed]));
  ask.mockClear();
  const input = { ownerName: 'Ana', businessName: 'Ana', businessType: 'cafe', branchName: '', location: '' };
  const place = { country: 'Philippines', currency: 'PHP', timezone: 'Asia/Manila' };
  await expect(openNewBusiness({ ...input, ...place }, { kind: 'device' })).rejects.toThrow(
    'Owner View first',
  );
  // Whoever asks for more needs nobody.
  await saveDiscountPolicy(owner, { percentThreshold: 5 }, owner);
  await setOwnerPinRequirement('voids', true);
  expect(ask).not.toHaveBeenCalled();
  stop();
});

test('the owner who turns off several checks is asked once, and in Owner View not at all', async () => {
  await enterWorkplace(owner);
  await cashierViewModeService.updatePolicy({ settings: true });
  await cashierViewModeService.enter(owner);
  const ask = jest.fn(async () => 'allowed' as const);
  const stop = askOwnerWith(ask);
  expect(await setOwnerPinRequirement('voids', false)).toMatchObject({ voids: false });
  expect(await setOwnerPinRequirement('refunds', false)).toMatchObject({ refunds: false });
  expect(ask).toHaveBeenCalledTimes(1);
  await cashierViewModeService.exit();
  await setInventoryResetPin('97531');
  expect(ask).toHaveBeenCalledTimes(1);
  stop();
});
