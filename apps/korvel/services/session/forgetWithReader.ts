import { resolveRolePermissions } from './rights/roleRights';
import '@/apps/korvel/offline/everyRecordKind';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import { onSittingEnded, type Sitting } from '@/apps/korvel/offline/devices/sittings';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import { readRows } from '@/apps/korvel/offline/store/businessFile';
import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import { forgetTaken } from '@/apps/korvel/offline/sync/forgetTaken';
import { forgetDataset, whileNobodyPulls } from '@/apps/korvel/offline/sync/syncCursors';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { getQuickPinPermissions } from './rights/permissionTable';
import { roleManagementService } from './rights/roleManagementService';

/**
 * Removes what no PIN opens, such as wages and addresses, once nobody works at the device who may read it:
 * the browser's own tools show whatever lies on a shared tablet. It is fetched again for the next who may.
 */
async function forgetWhatNoPinOpens(sitting: Sitting): Promise<void> {
  const opened: ReadonlySet<PermissionKey> = new Set(getQuickPinPermissions());
  for (const kind of recordKinds()) {
    const { access } = kind.options;
    if (!access || access.read.some((right) => opened.has(right))) continue;
    // Whoever left may have worked in another of their businesses before.
    const rows = await readRows<{ id: string }>(`SELECT DISTINCT business_id AS id FROM ${kind.name}`, []);
    for (const businessId of new Set([sitting.businessId, ...rows.map(({ id }) => id)])) {
      await forgetDataset(businessId, access.dataset);
      await forgetTaken(kind, businessId);
    }
  }
}

/**
 * A doctor's account brings their own patients alone. Whoever sits down next would find no others, and no pull would tell of them:
 * it has passed them over.
 */
async function forgetPartOfPatients({ businessId, employeeId, role, businessVertical, ...sitting }: Sitting) {
  // A till reads all of its branch, whoever sits there.
  if (employeeId || !role || !businessVertical || !editionOf(businessVertical).hasPatients) return;
  const state = await roleManagementService.getState();
  const held = resolveRolePermissions(role, state, { ...sitting, businessId });
  if (held.includes(clinicRights.everyPatient)) return;
  for (const kind of recordKinds()) {
    const { access } = kind.options;
    if (!access?.patient) continue;
    await forgetDataset(businessId, access.dataset);
    await forgetTaken(kind, businessId);
  }
}

async function forget(sitting: Sitting): Promise<void> {
  await forgetWhatNoPinOpens(sitting);
  await forgetPartOfPatients(sitting);
}

onSittingEnded(async (sitting) => {
  await forget(sitting);
  // An answer of the cloud to them may still be on its way.
  whileNobodyPulls(sitting, () => forget(sitting)).catch(() => undefined);
});
