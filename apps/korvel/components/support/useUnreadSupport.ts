import { useEffect, useState } from 'react';
import { customerSupportService } from '@/apps/korvel/services/supportChat/customerSupportService';

/** A screen that opens comes first. */
const FIRST_MS = 900;
const AGAIN_MS = 60_000;

/** How many answers of the support team somebody has not seen, and how to say that they look now. */
export function useUnreadSupport(userId: string | undefined): [count: number, see: () => void] {
  const [count, setCount] = useState(0);
  useEffect(() => {
    if (!userId) return;
    let isLeft = false;
    const ask = () =>
      void customerSupportService.unreadSupportCount(userId).then(
        (unread) => {
          if (!isLeft) setCount(unread);
        },
        () => undefined,
      );
    const first = setTimeout(ask, FIRST_MS);
    const again = setInterval(ask, AGAIN_MS);
    const leave = customerSupportService.subscribe(userId, ask);
    return () => {
      isLeft = true;
      clearTimeout(first);
      clearInterval(again);
      leave();
    };
  }, [userId]);
  function see() {
    setCount(0);
    if (userId) void customerSupportService.markSupportRead(userId).catch(() => undefined);
  }
  return [count, see];
}
