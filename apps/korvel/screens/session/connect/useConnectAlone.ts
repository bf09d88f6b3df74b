import { useEffect, useEffectEvent, useRef } from 'react';

/** Connects by itself, once, as soon as the owner has approved. After a failure it is up to the person. */
export function useConnectAlone(isReady: boolean, connect: () => unknown) {
  const hasConnected = useRef(false);
  const connectNow = useEffectEvent(() => void connect());
  useEffect(() => {
    if (!isReady || hasConnected.current) return;
    hasConnected.current = true;
    connectNow();
  }, [isReady]);
}
