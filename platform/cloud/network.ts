import { addNetworkStateListener, getNetworkStateAsync } from 'expo-network';
import type { NetworkReport, NetworkState } from './network.types';

export type { NetworkReport, NetworkState } from './network.types';

function reportOf(state: { isConnected?: boolean; isInternetReachable?: boolean }): NetworkReport {
  return { isConnected: state.isConnected ?? null, isInternetReachable: state.isInternetReachable ?? null };
}

export const networkState: NetworkState = {
  read: async () => reportOf(await getNetworkStateAsync()),
  subscribe(listener) {
    const subscription = addNetworkStateListener((state) => listener(reportOf(state)));
    return () => subscription.remove();
  },
};
