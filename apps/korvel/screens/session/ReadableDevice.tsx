import { type ReactNode, useEffect, useState } from 'react';
import { KorvelLoadingScreen } from '@/apps/korvel/components/shell/loading/KorvelLoadingScreen';
import { isDeviceReadable } from '@/apps/korvel/services/session/launch/deviceReadable';
import { UnreadableDevice } from './UnreadableDevice';

/** Holds back pages that tell from what the device holds whom they have before them, until it can be read. */
export function ReadableDevice({ children }: { children: ReactNode }) {
  const [isReadable, setIsReadable] = useState<boolean>();
  useEffect(() => {
    if (isReadable !== undefined) return undefined;
    let left = false;
    isDeviceReadable().then((answer) => !left && setIsReadable(answer));
    return () => {
      left = true;
    };
  }, [isReadable]);

  if (isReadable === undefined) return <KorvelLoadingScreen />;
  return isReadable ? children : <UnreadableDevice onRetry={() => setIsReadable(undefined)} />;
}
