import '@/apps/korvel/offline/everyRecordKind';
import { onSeatLeft, type Seat } from '@/apps/korvel/offline/devices/seats';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import { readRows } from '@/apps/korvel/offline/store/businessFile';
import { recordKinds } from '@/apps/korvel/offline/store/recordKinds';
import { forgetTaken } from '@/apps/korvel/offline/sync/forgetTaken';
import { forgetDataset, whileNobodyPulls } from '@/apps/korvel/offline/sync/syncCursors';
import { getQuickPinPermissions } from './rights/permissionTable';

/**
 * What no PIN opens, such as wages and addresses, is on a device for as long as somebody works there who may read it: the
 * browser's own tools show whatever lies on a shared tablet. It is fetched again for whoever may.
 */
async function forgetWhatNoPinOpens(seat: Seat): Promise<void> {
  const opened: ReadonlySet<PermissionKey> = new Set(getQuickPinPermissions());
  for (const kind of recordKinds()) {
    const { access } = kind.options;
    if (!access || access.read.some((right) => opened.has(right))) continue;
    // They may have worked in another of their businesses before.
    const rows = await readRows<{ id: string }>(`SELECT DISTINCT business_id AS id FROM ${kind.name}`, []);
    for (const businessId of new Set([seat.businessId, ...rows.map(({ id }) => id)])) {
      await forgetDataset(businessId, access.dataset);
      await forgetTaken(kind, businessId);
    }
  }
}

onSeatLeft(async (seat) => {
  await forgetWhatNoPinOpens(seat);
  // An answer of the cloud to them may still be on its way.
  whileNobodyPulls(seat, () => forgetWhatNoPinOpens(seat)).catch(() => undefined);
});
