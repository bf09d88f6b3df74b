import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { getOrCreateDeviceId } from './deviceId';

/** The counter that the owner has connected this device to by name, if any. */
export const POS_UNIT_KEY = 'korvel.posUnitOfDevice.v1';
const given = createJsonStore<string | null>({
  key: POS_UNIT_KEY,
  defaults: () => null,
  owner: 'till',
});

/** The counter that this device sells as: its drawer, its shifts. One that was given none is a counter by itself. */
export async function unitOfDevice(): Promise<string> {
  return (await given.load().catch(() => null)) ?? getOrCreateDeviceId();
}

export async function takePosUnit(posUnitId: string | undefined): Promise<void> {
  const own = await getOrCreateDeviceId();
  await given.update(() => (posUnitId && posUnitId !== own ? posUnitId : null));
}
