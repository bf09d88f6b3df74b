import { endRestsOfRefused } from '@/apps/korvel/offline/store/waitingRows';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';

/**
 * Called when somebody has put right what the cloud had against an entry: they do not wait an hour for its
 * next try.
 */
export async function sendRefusedAgain(): Promise<void> {
  await endRestsOfRefused();
  requestOperationalSync('manual');
}
