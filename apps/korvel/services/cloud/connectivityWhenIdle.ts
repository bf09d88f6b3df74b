import { scheduleNonUrgentWork } from '@/apps/korvel/services/shell/scheduleNonUrgentWork';
import { onConnectivityChange } from './connectivity';

/**
 * Like `onConnectivityChange`, but silent until the screen is drawn: for work with the cloud whose code the first screen
 * does not wait for.
 */
export function onConnectivityWhenIdle(listener: (online: boolean) => void): () => void {
  let stop = () => {};
  const cancel = scheduleNonUrgentWork(() => {
    stop = onConnectivityChange(listener);
  });
  return () => {
    cancel();
    stop();
  };
}
