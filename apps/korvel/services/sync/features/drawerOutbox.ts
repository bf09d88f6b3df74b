import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import {
  type OperationalOutbox,
  OUTBOX_ORDER,
  registerFeatureSnapshotBuilder,
  registerOperationalOutbox,
} from '@/apps/korvel/services/cloud/syncRegistry';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { cashboxFeature } from '@/apps/korvel/services/sync/features/commerceFeatures';
import { mayUpload } from '@/apps/korvel/services/sync/mayUpload';
import { openCloud } from '@/platform/cloud/openCloud';
import { philippineBusinessDate } from '@/platform/values/businessDate';

const KEY = 'business_id,branch_id,pos_unit_id,shift_id';

/** The drawer as the cloud has it since this start. */
let told = '';

/**
 * Tells owners who watch the branch from afar what is in this till's drawer. The records say the same, and go
 * up by themselves: nothing waits here, and what fails is told with the next pass.
 */
const drawerOutbox: OperationalOutbox = {
  name: 'drawer',
  order: OUTBOX_ORDER.monitoring,
  health: async () => ({ pendingCount: 0 }),
  async upload({ businessId, branchId, role }) {
    if (role === 'owner_monitor' || !isCloudWorkspaceScope(businessId, branchId)) return;
    const drawer = await cashDrawerService.getCurrentDrawer(businessId, branchId);
    if (!drawer.shiftId) return;
    const row = {
      business_id: businessId,
      branch_id: branchId,
      pos_unit_id: drawer.posUnitId,
      shift_id: drawer.shiftId,
      business_date: philippineBusinessDate(),
      opening_balance: drawer.openingBalance,
      cash_sales: drawer.cashSales,
      expected_cash: drawer.expectedCash,
      transaction_count: drawer.transactionCount,
      shift_status: 'open',
      cashier_name: drawer.cashierName ?? null,
      opened_at: drawer.openedAt,
    };
    const text = JSON.stringify(row);
    if (text === told || !(await mayUpload(businessId, [branchId]))) return;
    const cloud = await openCloud();
    const at = new Date().toISOString();
    const answer = await cloud
      ?.from('korvel_cashbox_snapshots')
      .upsert({ ...row, updated_at: at, last_synced_at: at }, { onConflict: KEY });
    if (answer && !answer.error) told = text;
    return undefined;
  },
};

/** What is spent or put into the drawer goes up by itself, and starts no pass as a sale does. */
async function tellOfCash(): Promise<void> {
  const session = await getKorvelSession();
  if (session) await drawerOutbox.upload(session, () => undefined);
}

export function registerDrawerMonitoring(): void {
  registerOperationalOutbox(drawerOutbox);
  cacheAsideService.subscribe(['cashbox'], () => void tellOfCash().catch(() => undefined));
  registerFeatureSnapshotBuilder(
    'cashbox',
    async ({ businessId, branchId }) => {
      const drawers = await cashDrawerService.listBranchDrawers(businessId, branchId);
      return cashboxFeature(
        drawers.map(({ posUnitId = '', shiftId = '', cashierName, expectedCash, openedAt }) => ({
          posUnitId,
          shiftId,
          cashierName,
          expectedCash,
          variance: 0,
          updatedAt: openedAt,
        })),
        [],
      );
    },
    ['cash', 'sales'],
  );
}
