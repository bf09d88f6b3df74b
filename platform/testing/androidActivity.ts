import type { AndroidActivity } from '@/platform/app/androidActivity';
import { onReset } from './reset';

export type { AndroidActivity } from '@/platform/app/androidActivity';

export const installsPackages: boolean = true;

let started: Array<AndroidActivity & { action: string }> = [];

onReset(() => {
  started = [];
});

export async function startAndroidActivity(
  action: string,
  options: AndroidActivity = {},
): Promise<'started' | 'not_available'> {
  started.push({ action, ...options });
  return 'started';
}

export const testAndroid = { started: (): ReadonlyArray<AndroidActivity & { action: string }> => started };
