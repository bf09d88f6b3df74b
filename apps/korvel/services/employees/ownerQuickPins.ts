import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import { keepQuickPin, knownPinHash, type QuickPin } from '@/apps/korvel/offline/employees/quickPins';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { OUTBOX_ORDER, registerOperationalOutbox } from '@/apps/korvel/services/sync/syncRegistry';
import { openCloud } from '@/platform/openCloud';

const FIRST_REST_MS = 2000;
const LONGEST_REST_MS = 60 * 60_000;

/** Whose owner is signed in on this device. */
let owned: string | undefined;
/** By their salts: whose PIN this device knows. */
const known = new Set<string>();
let again: ReturnType<typeof setTimeout> | undefined;

async function findUnknown(): Promise<string[]> {
  const { employees } = await loadEmployeeCache();
  const unknown: string[] = [];
  for (const employee of employees) {
    const { id, localPin, businessId } = employee;
    if (businessId !== owned || !localPin || known.has(localPin)) continue;
    if (await knownPinHash(employee)) known.add(localPin);
    else unknown.push(id);
  }
  return unknown;
}

async function learn(restMs = FIRST_REST_MS): Promise<void> {
  clearTimeout(again);
  const unknown = await findUnknown();
  if (unknown.length === 0) return;
  const cloud = await openCloud();
  const answer = await cloud?.rpc('korvel_owner_quick_pins', {
    p_business_id: owned,
    p_employee_ids: unknown,
  });
  const pins = (answer?.data ?? []) as QuickPin[];
  for (const pin of pins) await keepQuickPin(pin);
  // A PIN follows the news that there is one.
  if (pins.length < unknown.length) {
    again = setTimeout(
      () => void learn(Math.min(restMs * 2, LONGEST_REST_MS)).catch(() => undefined),
      restMs,
    );
  }
}

/** An owner's device checks PINs that were set elsewhere also when it has no network by then. */
export function registerOwnerQuickPins(): void {
  cacheAsideService.subscribe(['employees'], () => {
    if (owned) learn().catch(() => undefined);
  });
  registerOperationalOutbox({
    name: 'owner_quick_pins',
    order: OUTBOX_ORDER.monitoring,
    // Nothing waits here.
    health: async () => ({ pendingCount: 0 }),
    async upload({ businessId, branchId, role }) {
      owned = role === 'owner' && isCloudWorkspaceScope(businessId, branchId) ? businessId : undefined;
      if (owned) await learn().catch(() => undefined);
      return undefined;
    },
  });
}
