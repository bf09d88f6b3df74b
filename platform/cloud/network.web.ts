import type { NetworkReport, NetworkState } from './network.types';

export type { NetworkReport, NetworkState } from './network.types';

// A browser knows whether there is a network, not whether the internet answers behind it.
function report(): NetworkReport {
  return { isConnected: globalThis.navigator?.onLine ?? null, isInternetReachable: null };
}

export const networkState: NetworkState = {
  read: async () => report(),
  subscribe(listener) {
    const tell = () => listener(report());
    window.addEventListener('online', tell);
    window.addEventListener('offline', tell);
    return () => {
      window.removeEventListener('online', tell);
      window.removeEventListener('offline', tell);
    };
  },
};
