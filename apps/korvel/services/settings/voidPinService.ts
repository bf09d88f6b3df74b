import { type SecurityActor, securityAuditService } from '@/apps/korvel/services/audit/securityAuditService';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { requireRight } from '@/apps/korvel/services/session/requireRight';
import { isPin, type PinCheckResult, pinStore } from './pinStore';

export type { PinCheckResult } from './pinStore';

/** A branch has one PIN, which its owner sets. Screens call it the Owner, Manager or Void PIN. */
export interface PinScope {
  businessId: string;
  branchId: string;
}

export const VOID_PIN_STORAGE_PREFIX = 'korvel.voidPin.v2';
/** A device had one PIN once: it becomes that of the first branch that asks for it. */
const DEVICE_KEY = 'korvel.voidPin.v1';

async function scopeOf(given?: Partial<PinScope>): Promise<PinScope | null> {
  const scope = given?.businessId && given.branchId ? given : await getKorvelSession().catch(() => null);
  const { businessId, branchId } = scope ?? {};
  return businessId && branchId ? { businessId, branchId } : null;
}

const keyOf = (scope: PinScope | null): string =>
  scope
    ? [VOID_PIN_STORAGE_PREFIX, scope.businessId, scope.branchId].map(encodeURIComponent).join(':')
    : DEVICE_KEY;

const formerKeyOf = (scope: PinScope | null) => (scope ? DEVICE_KEY : undefined);

/** Also true when the device cannot read it just now: nobody gets past a PIN because of that. */
export async function hasVoidPin(scope?: PinScope): Promise<boolean> {
  const place = await scopeOf(scope);
  return pinStore.read(keyOf(place), formerKeyOf(place)).then(
    (proof) => proof !== null,
    () => true,
  );
}

export async function verifyVoidPin(pin: string, scope?: PinScope): Promise<PinCheckResult> {
  const place = await scopeOf(scope);
  return pinStore.check(keyOf(place), pin, formerKeyOf(place));
}

export async function setVoidPin(pin: string, actor?: SecurityActor): Promise<void> {
  if (!isPin(pin)) throw new Error('PIN must be 4–6 digits.');
  const place = await scopeOf(actor);
  if (!place) throw new Error('Open a branch before setting its Void PIN.');
  await requireRight('settings.manage');
  await pinStore.write(keyOf(place), pin);
  await securityAuditService.record('void_pin_set', actor ?? place).catch(() => undefined);
}

export async function clearVoidPin(actor?: SecurityActor): Promise<void> {
  await requireRight('settings.manage');
  const place = await scopeOf(actor);
  await pinStore.remove(keyOf(place));
  await securityAuditService.record('void_pin_removed', actor ?? place ?? undefined).catch(() => undefined);
}
