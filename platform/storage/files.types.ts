export interface FileFacts {
  exists: boolean;
  size: number;
  /** Lower-case hexadecimal; only where it was asked for and the platform can tell. */
  md5?: string;
}

export interface DownloadProgress {
  bytesWritten: number;
  /** 0 when the server did not tell. */
  totalBytes: number;
}

export interface DownloadRequest {
  url: string;
  to: string;
  headers?: Readonly<Record<string, string>>;
  onProgress?: (progress: DownloadProgress) => void;
  signal?: AbortSignal;
}
