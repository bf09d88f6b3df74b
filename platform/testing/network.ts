/*
 * Holds a network report that tests set by hand and the app reads or subscribes to. A read is
 * counted even when it then throws the error a test has put in.
 */
import type { NetworkReport, NetworkState } from '@/platform/cloud/network.types';
import { onReset } from './reset';

export type { NetworkReport, NetworkState } from '@/platform/cloud/network.types';

const online: NetworkReport = { isConnected: true, isInternetReachable: true };
let report = online;
let failure: Error | null = null;
let reads = 0;
const listeners = new Set<(report: NetworkReport) => void>();

function set(next: NetworkReport) {
  report = next;
  // Goes over a copy, so listeners that come or go meanwhile do not change this round.
  for (const listener of [...listeners]) listener(next);
}

onReset(() => {
  failure = null;
  reads = 0;
  // Compared by identity: listeners hear of a reset only if another report object was set.
  if (report !== online) set(online);
});

export const networkState: NetworkState = {
  async read() {
    reads += 1;
    if (failure) throw failure;
    return report;
  },
  subscribe(listener) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};

export const testNetwork = {
  set,
  /** Every question about the network fails with this error; null ends it. */
  failReads(error: Error | null): void {
    failure = error;
  },
  reads: (): number => reads,
};
