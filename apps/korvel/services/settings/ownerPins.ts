import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import {
  branchPins,
  knownPinHash,
  lastPinSalt,
  learnPinHash,
  type SharedPin,
} from '@/apps/korvel/offline/settings/sharedPinRecords';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { OUTBOX_ORDER, registerOperationalOutbox } from '@/apps/korvel/services/cloud/syncRegistry';
import { openCloud } from '@/platform/cloud/openCloud';

const FIRST_REST_MS = 2000;
const LONGEST_REST_MS = 60 * 60_000;

/** Whose owner is signed in on this device. */
let owned: string | undefined;
/** The salts of the PINs that this device knows. */
const known = new Set<string>();
let again: ReturnType<typeof setTimeout> | undefined;

/** Their holders, each with the salt of the PIN that this device knew last. */
async function findUnknown(businessId: string): Promise<Map<string, string | undefined>> {
  const [{ employees }, branches] = await Promise.all([loadEmployeeCache(), branchPins.find({ businessId })]);
  const holders = [
    ...employees.flatMap((employee) =>
      employee.businessId === businessId ? [{ holder: employee.id, salt: employee.localPin }] : [],
    ),
    ...branches.map(({ id, salt }) => ({ holder: id, salt })),
  ];
  const unknown = new Map<string, string | undefined>();
  for (const { holder, salt } of holders) {
    if (!salt || known.has(salt)) continue;
    if (await knownPinHash(holder, salt)) known.add(salt);
    else unknown.set(holder, await lastPinSalt(holder));
  }
  return unknown;
}

async function learn(restMs = FIRST_REST_MS): Promise<void> {
  clearTimeout(again);
  if (!owned) return;
  const unknown = await findUnknown(owned);
  if (unknown.size === 0) return;
  const cloud = await openCloud();
  const answer = await cloud?.rpc('korvel_owner_quick_pins', {
    p_business_id: owned,
    p_holders: [...unknown.keys()],
  });
  const pins = (answer?.data ?? []) as SharedPin[];
  for (const pin of pins) await learnPinHash(pin, unknown.get(pin.holder));
  // A PIN follows the news that there is one.
  if (pins.length < unknown.size) {
    again = setTimeout(
      () => void learn(Math.min(restMs * 2, LONGEST_REST_MS)).catch(() => undefined),
      restMs,
    );
  }
}

/** An owner's device checks PINs that were set elsewhere also when it has no network by then. */
export function registerOwnerPins(): void {
  cacheAsideService.subscribe(['employees', 'settings'], () => {
    learn().catch(() => undefined);
  });
  registerOperationalOutbox({
    name: 'owner_pins',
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
