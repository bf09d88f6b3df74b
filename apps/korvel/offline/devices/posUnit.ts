import { getOrCreateDeviceId } from './deviceId';
import { ANYWHERE, posUnitOfDevice } from './deviceStores';

/** The counter that this device sells as: its drawer, its shifts. One that was given none is a counter by itself. */
export async function unitOfDevice(branchId: string): Promise<string> {
  const known = await posUnitOfDevice.load().catch(() => ({}) as Readonly<Record<string, string>>);
  return known[branchId] ?? known[ANYWHERE] ?? getOrCreateDeviceId();
}

/**
 * Answers the counters of this device to whoever takes its place, also where nobody gave its counter a name.
 */
export async function unitsOfDevice(): Promise<Readonly<Record<string, string>>> {
  return { [ANYWHERE]: await getOrCreateDeviceId(), ...(await posUnitOfDevice.load()) };
}

export async function takePosUnit(branchId: string, posUnitId: string | undefined): Promise<void> {
  const unit = posUnitId ?? (await getOrCreateDeviceId());
  await posUnitOfDevice.update((known) => ({ ...known, [branchId]: unit }));
}
