import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { getOrCreateDeviceId } from './deviceId';

/** The counters that this device works as, by branch: an owner's device works in several. */
export const POS_UNIT_KEY = 'korvel.posUnitOfDevice.v1';

/** Of a device that another one's place was restored on: its counter, in whichever branch. */
const ANYWHERE = '';

const given = createJsonStore<Readonly<Record<string, string>>>({
  key: POS_UNIT_KEY,
  defaults: () => ({}),
  normalize: (stored) => {
    if (typeof stored === 'string') return { [ANYWHERE]: stored };
    return typeof stored === 'object' && stored !== null ? (stored as Record<string, string>) : {};
  },
  owner: 'till',
});

/** The counter that this device sells as: its drawer, its shifts. One that was given none is a counter by itself. */
export async function unitOfDevice(branchId: string): Promise<string> {
  const known = await given.load().catch(() => ({}) as Readonly<Record<string, string>>);
  return known[branchId] ?? known[ANYWHERE] ?? getOrCreateDeviceId();
}

/** For whoever takes this device's place, also where nobody gave its counter a name. */
export async function unitsOfDevice(): Promise<Readonly<Record<string, string>>> {
  return { [ANYWHERE]: await getOrCreateDeviceId(), ...(await given.load()) };
}

export async function takePosUnit(branchId: string, posUnitId: string | undefined): Promise<void> {
  const unit = posUnitId ?? (await getOrCreateDeviceId());
  await given.update((known) => ({ ...known, [branchId]: unit }));
}
