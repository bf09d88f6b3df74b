import { createJsonStoreFamily, type JsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { getKorvelSession } from './korvelSession';

interface Rules<T> {
  key: string;
  defaults: () => T;
  normalize: (stored: unknown) => T;
}

/** Rules of this device, and others for each practice shop: an owner who tried there what the PIN is for had switched it off at the till. */
export function apartInPractice<T>(real: JsonStore<T>, { key, ...rules }: Rules<T>) {
  const tried = createJsonStoreFamily<T>({
    ...rules,
    prefix: `${key}:`,
    keyOf: (businessId) => `${key}:${businessId}`,
    owner: 'installation',
  });
  return async (): Promise<JsonStore<T>> => {
    const { businessId = '' } = (await getKorvelSession().catch(() => null)) ?? {};
    return isPractice(businessId) ? tried.of(businessId) : real;
  };
}
