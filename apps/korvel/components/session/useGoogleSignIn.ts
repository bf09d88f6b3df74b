import { useEffect, useState } from 'react';
import { onConnectivityChange } from '@/apps/korvel/services/cloud/connectivity';
import { isGoogleProviderEnabled } from '@/apps/korvel/services/session/cloudSignIn/googleSignIn';

/** False without a network, and where the business's cloud offers no such sign-in. */
export function useGoogleSignIn(): boolean {
  const [isEnabled, setIsEnabled] = useState(false);
  useEffect(() => {
    let left = false;
    const stop = onConnectivityChange(() =>
      isGoogleProviderEnabled().then((enabled) => !left && setIsEnabled(enabled)),
    );
    return () => {
      left = true;
      stop();
    };
  }, []);
  return isEnabled;
}
