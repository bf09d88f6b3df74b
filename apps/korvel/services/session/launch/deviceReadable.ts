import { hasExplicitKorvelLogout } from '@/apps/korvel/offline/session/verifiedSession';

/** A device that cannot tell what it holds is not a new one: somebody's shop may be on it. */
export function isDeviceReadable(): Promise<boolean> {
  return hasExplicitKorvelLogout().then(
    () => true,
    () => false,
  );
}
