import { sittingNow } from '@/apps/korvel/offline/devices/sittings';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { epochsOf } from '@/apps/korvel/offline/sync/branchEpochs';
import { isCloudUuid } from '@/apps/korvel/offline/sync/cloudScope';
import { inSittings } from '@/apps/korvel/offline/sync/inSittings';
import { peekDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { mayUpload } from '@/apps/korvel/services/sync/mayUpload';
import { openCloud } from '@/platform/cloud/openCloud';
import { withinTime } from '@/platform/values/withinTime';

/** Nobody stands at a desk for longer than that. */
const PATIENCE_MS = 3000;
const TAKEN = '23P01';
const NOT_ALLOWED = '42501';

/**
 * Stores a visit in the cloud before its form closes, or refuses it while that is open: another desk may have given the hour away.
 * Where nobody answers, the visit is stored here alone, and the cloud hears of it later.
 */
export async function bookInCloud(order: Order): Promise<void> {
  const { businessId, branchId, id } = order;
  const { cloud } = orders.options;
  if (!cloud || !isCloudUuid(businessId) || peekDeviceOnline() === false) return;
  const ask = async () => {
    if (!(await mayUpload(businessId, [branchId]))) return undefined;
    const client = await openCloud();
    if (!client) return undefined;
    const request = client.rpc('korvel_book', {
      p_business_id: businessId,
      p_records: [{ id, changes: cloud.toRow(order), base: { record: {} } }],
      p_epochs: await epochsOf(businessId, [branchId]),
    });
    return inSittings(request, (await sittingNow(businessId))?.id);
  };
  const answer = await withinTime(ask(), PATIENCE_MS, 'The cloud is slow.').catch(() => undefined);
  const { code, message = '' } = answer?.error ?? {};
  if (code === TAKEN) throw new UserActionError('That provider/time slot already has an appointment.');
  if (code === NOT_ALLOWED) throw new UserActionError(message);
}
