/** Each fact is null while it is not known. */
export interface NetworkReport {
  isConnected: boolean | null;
  isInternetReachable: boolean | null;
}

export interface NetworkState {
  read(): Promise<NetworkReport>;
  subscribe(listener: (report: NetworkReport) => void): () => void;
}
