import { useCloudLost } from '@/apps/korvel/components/sync/useIsAlone';
import { joinSentences } from '@/platform/values/filledText';

/** Completes what is said of goods that were sent, asked for or received: without internet, the other branch knows nothing yet. */
export function useTransferNews(): (news: string) => string {
  const isLost = useCloudLost() !== undefined;
  return (news) =>
    news && isLost ? joinSentences([news, 'The other branch hears of it once this device is online.']) : news;
}
