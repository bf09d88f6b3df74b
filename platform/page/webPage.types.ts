/** The browser's own offer to install the page as an app. */
export interface InstallOffer {
  prompt(): Promise<'accepted' | 'dismissed'>;
}

/** What only a web page has. Every read and write of browser storage that the browser refuses counts as empty. */
export interface WebPage {
  origin(): string;
  path(): string;
  search(): URLSearchParams;
  /** The whole address, with parameters and the part after "#". */
  address(): string;
  userAgent: string;
  readLocalStorage(key: string): string | null;
  writeLocalStorage(key: string, value: string): void;
  removeLocalStorage(key: string): void;
  /** Kept by this tab only. */
  readTabStorage(key: string): string | null;
  writeTabStorage(key: string, value: string): void;
  removeTabStorage(key: string): void;
  readCookie(name: string): string | null;
  /** Attributes such as "Path=/; Max-Age=31536000; SameSite=Lax". */
  writeCookie(name: string, value: string, attributes: string): void;
  setTitle(title: string): void;
  setManifest(address: string): void;
  setIcon(address: string): void;
  /** Tells the language of the page's texts to screen readers and the browser's own translator. */
  setLanguage(tag: string): void;
  /** Opened from the home screen or the dock, without the browser's own bars. */
  isStandalone(): boolean;
  /** Tells the offer held now, and every later one; null when it was used up. */
  onInstallOffer(listener: (offer: InstallOffer | null) => void): () => void;
  onInstalled(listener: () => void): () => void;
  goTo(address: string): void;
  /** Starts anew under another address, in the place of this one: neither "back" nor a tab that died opens that again. */
  startAt(address: string): void;
  reload(): void;
}
