import type { InstallOffer, WebPage } from '@/platform/page/webPage.types';
import { onReset } from './reset';

export type { InstallOffer, WebPage } from '@/platform/page/webPage.types';

/** Null as on a phone, until a test opens a page. */
export let webPage: WebPage | null = null;

onReset(() => {
  webPage = null;
});

function storage(content = new Map<string, string>()) {
  return {
    read: (key: string) => content.get(key) ?? null,
    write(key: string, value: string) {
      content.set(key, value);
    },
    remove(key: string) {
      content.delete(key);
    },
  };
}

/** Lets the app run as the web page of this address, in a browser without history. */
export function openTestWebPage(
  address: string,
  options: { userAgent?: string; standalone?: boolean; installOffer?: InstallOffer } = {},
): WebPage {
  const url = new URL(address);
  const local = storage();
  const tab = storage();
  const cookies = storage();
  const open = (next: string) => {
    url.href = new URL(next, url).href;
  };
  webPage = {
    origin: () => url.origin,
    path: () => url.pathname,
    search: () => new URLSearchParams(url.search),
    address: () => url.href,
    userAgent: options.userAgent ?? '',
    readLocalStorage: local.read,
    writeLocalStorage: local.write,
    removeLocalStorage: local.remove,
    readTabStorage: tab.read,
    writeTabStorage: tab.write,
    removeTabStorage: tab.remove,
    readCookie: cookies.read,
    writeCookie(name, value, attributes) {
      if (/max-age=0\b/i.test(attributes)) cookies.remove(name);
      else cookies.write(name, value);
    },
    setTitle: () => undefined,
    setManifest: () => undefined,
    setIcon: () => undefined,
    setLanguage: () => undefined,
    isStandalone: () => options.standalone ?? false,
    onInstallOffer(listener) {
      listener(options.installOffer ?? null);
      return () => undefined;
    },
    onInstalled: () => () => undefined,
    goTo: open,
    startAt: open,
    reload: () => undefined,
  };
  return webPage;
}
