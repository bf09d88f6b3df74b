import { useEffect, useState, useSyncExternalStore } from 'react';
import {
  getInAppApkUpdateProgress,
  type InAppApkUpdateProgress,
  subscribeInAppApkUpdateProgress,
} from '@/apps/korvel/services/updates/apkInstall';
import {
  type ApkUpdateCheck,
  getApkUpdateLastCheck,
  peekApkUpdateLastCheck,
  subscribeApkUpdateChecks,
} from '@/apps/korvel/services/updates/apkUpdateService';

export function useInAppApkUpdateProgress(): InAppApkUpdateProgress {
  return useSyncExternalStore(
    subscribeInAppApkUpdateProgress,
    getInAppApkUpdateProgress,
    getInAppApkUpdateProgress,
  );
}

/** The latest check for an update, or null. Every screen asks anew, and draws what is known at once. */
export function useApkUpdateStatus(): ApkUpdateCheck | null {
  const [check, setCheck] = useState(peekApkUpdateLastCheck);
  useEffect(() => {
    let isShown = true;
    const stop = subscribeApkUpdateChecks(setCheck);
    getApkUpdateLastCheck().then((found) => isShown && found && setCheck(found));
    return () => {
      isShown = false;
      stop();
    };
  }, []);
  return check;
}
