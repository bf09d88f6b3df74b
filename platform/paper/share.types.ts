/** "saved": the file went to the browser's downloads, because the browser shares no files. */
export type ShareResult = 'shared' | 'saved' | 'dismissed' | 'not_available';

export interface SharedFile {
  uri: string;
  mimeType: string;
  title?: string;
}

export interface SharedText {
  text?: string;
  url?: string;
  title?: string;
}
