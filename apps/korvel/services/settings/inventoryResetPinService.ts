import type { AuditActor } from '@/apps/korvel/services/audit/auditLog';
import { securityAuditService } from '@/apps/korvel/services/audit/securityAuditService';
import { type PinCheckResult, pinStore } from '@/apps/korvel/services/pins/pinStore';
import { isPin } from '@/apps/korvel/services/pins/quickPin';
import { ownKeyOf } from '@/apps/korvel/services/session/ownStores';
import { requireOwnerAtCounter } from '@/apps/korvel/services/session/rights/ownersDeeds';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { secretPlace } from '@/platform/storage/secretPlace';
import { requireCurrentPin } from './currentPin';
import { verifyVoidPin } from './voidPinService';

// This PIN is another than the one for voids: somebody who may void a sale shall not be able to empty the
// stockroom with it.

/** Each business on the device has its own: nobody could change the one of an owner who is gone. */
const keyHere = async () => ownKeyOf('korvel.inventoryResetPin.v1', 'business', await secretPlace());

export const hasInventoryResetPin = (): Promise<boolean> =>
  keyHere()
    .then((key) => pinStore.read(key))
    .then(
      (proof) => proof !== null,
      () => true,
    );

export const verifyInventoryResetPin = async (pin: string): Promise<PinCheckResult> =>
  pinStore.check(await keyHere(), pin);

async function mayChangePin(current: string): Promise<void> {
  await requireRight('settings.manage');
  if (await hasInventoryResetPin()) await requireCurrentPin(current, verifyInventoryResetPin);
  // Whoever chooses the first one may then empty the stockroom.
  else await requireOwnerAtCounter('reset_pin');
}

export async function setInventoryResetPin(pin: string, actor?: AuditActor, current = ''): Promise<void> {
  if (!isPin(pin)) throw new WrongFields({ pin: 'PIN must be 4-6 digits.' });
  if ((await verifyVoidPin(pin)).authorized) {
    throw new WrongFields({ pin: 'Inventory reset PIN must be different from the Owner PIN.' });
  }
  await mayChangePin(current);
  // First, so that it never changes without a trace.
  await securityAuditService.record('inventory_reset_pin_set', actor);
  await pinStore.write(await keyHere(), pin);
}

export async function clearInventoryResetPin(actor?: AuditActor, current = ''): Promise<void> {
  await mayChangePin(current);
  await securityAuditService.record('inventory_reset_pin_removed', actor);
  await pinStore.remove(await keyHere());
}
