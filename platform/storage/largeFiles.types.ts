/** A file that may be larger than the device's memory. */
export interface LargeFile {
  name: string;
  size: number;
  read(from: number, to: number): Promise<Uint8Array>;
}

export interface FileToKeep {
  name: string;
  mimeType: string;
  title?: string;
}
