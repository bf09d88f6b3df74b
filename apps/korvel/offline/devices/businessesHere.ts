import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { businessOfPractice } from '@/apps/korvel/offline/workspace/isPractice';

const businesses = createJsonStore<readonly string[]>({
  key: 'korvel.businessesHere.v1',
  owner: 'installation',
  defaults: () => [],
});

/** The businesses that work at this device, the latest first. */
export const businessesHere = (): Promise<readonly string[]> => businesses.load();

export async function noteBusinessHere(id: string): Promise<void> {
  const businessId = businessOfPractice(id);
  await businesses.update((known) =>
    known[0] === businessId ? known : [businessId, ...known.filter((other) => other !== businessId)],
  );
}

/** Its owner has given the device away. */
export async function forgetBusinessHere(businessId: string): Promise<void> {
  await businesses.update((known) => known.filter((other) => other !== businessId));
}
