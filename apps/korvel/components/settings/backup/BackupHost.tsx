import { useEffect } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { runAfterInteractions } from '@/platform/app/background';

/** Nothing of it is needed before the first backup is due. */
const loadScheduler = () => import('@/apps/korvel/services/backup/backupScheduler');

/** Draws nothing: makes the daily backup of whoever works here. Mounted once, inside the providers. */
export function BackupHost() {
  const hasSession = useVerifiedKorvelSession() !== null;
  useEffect(() => {
    if (!hasSession) return;
    let stop: (() => void) | undefined;
    let isOver = false;
    const cancel = runAfterInteractions(() =>
      loadScheduler().then(
        ({ startBackupScheduler }) => {
          if (!isOver) stop = startBackupScheduler();
        },
        // Without a network there is nothing to send it to.
        () => undefined,
      ),
    );
    return () => {
      isOver = true;
      cancel();
      stop?.();
    };
  }, [hasSession]);
  return null;
}
