/*
 * Wraps what the browser gives a page: address, storage, cookies, links in the head and the offer
 * to install. The object is built once, when the module loads, and starts listening for the offer
 * then. An offer goes into a slot on globalThis, and holdOffer tells every listener whenever that
 * slot changes; using the offer empties it again. Storage and cookie access goes through attempt,
 * so a refusal becomes an ordinary value instead of an error.
 */
import type { InstallOffer, WebPage } from './webPage.types';

export type { InstallOffer, WebPage } from './webPage.types';

interface BrowserInstallOffer extends Event {
  prompt(): Promise<void>;
  userChoice: Promise<{ outcome: 'accepted' | 'dismissed' }>;
}

/**
 * Lies outside the module and is not reset here, so an offer that is already in it when this code
 * starts is found as well.
 */
const installSlot = globalThis as { __korvelInstallPrompt?: BrowserInstallOffer | null };
const installListeners = new Set<(offer: InstallOffer | null) => void>();

/** Private windows and strict settings refuse storage; the app then does without. */
function attempt<T>(work: () => T, otherwise: T): T {
  try {
    return work();
  } catch {
    return otherwise;
  }
}

function storageOf(open: () => Storage) {
  return {
    // The storage is opened inside the attempt, because merely reading `window.localStorage` can
    // throw.
    read: (key: string) => attempt(() => open().getItem(key), null),
    write: (key: string, value: string) => attempt(() => open().setItem(key, value), undefined),
    remove: (key: string) => attempt(() => open().removeItem(key), undefined),
  };
}

const local = storageOf(() => window.localStorage);
const tab = storageOf(() => window.sessionStorage);

function heldOffer(): InstallOffer | null {
  const held = installSlot.__korvelInstallPrompt;
  if (!held) return null;
  return {
    async prompt() {
      await held.prompt();
      const { outcome } = await held.userChoice;
      // An offer works once, whichever way the person chose. Listeners hear null before the caller
      // gets the outcome; if the prompt itself fails, the offer stays held.
      holdOffer(null);
      return outcome;
    },
  };
}

function holdOffer(offer: BrowserInstallOffer | null) {
  installSlot.__korvelInstallPrompt = offer;
  // Goes through a copy, so a listener that adds or removes listeners while it hears this does not
  // change the round.
  for (const listener of [...installListeners]) listener(heldOffer());
}

/** The page's own link of that kind, made when it has none. */
function setLink(relation: string, address: string) {
  const link =
    document.head.querySelector<HTMLLinkElement>(`link[rel="${relation}"]`) ?? document.createElement('link');
  link.rel = relation;
  link.href = address;
  // Appending a link that is already in the head moves it to the end and makes no second one.
  document.head.append(link);
}

function createWebPage(): WebPage {
  // The browser offers once, early: whoever asks later gets the offer from here.
  window.addEventListener('beforeinstallprompt', (event) => {
    // Keeps the browser from showing its own prompt, so the app can choose the moment.
    event.preventDefault();
    holdOffer(event as BrowserInstallOffer);
  });
  return {
    origin: () => window.location.origin,
    path: () => window.location.pathname,
    search: () => new URLSearchParams(window.location.search),
    address: () => window.location.href,
    userAgent: navigator.userAgent,
    readLocalStorage: local.read,
    writeLocalStorage: local.write,
    removeLocalStorage: local.remove,
    readTabStorage: tab.read,
    writeTabStorage: tab.write,
    removeTabStorage: tab.remove,
    readCookie(name) {
      // The parts after the first begin with a space, hence the trim. With "a=1; theme=x=y",
      // "theme" gives "x=y", as only the name and the first "=" are cut off.
      const entry = document.cookie.split(';').find((part) => part.trim().startsWith(`${name}=`));
      const value = entry?.trim().slice(name.length + 1);
      // An empty cookie is a value and comes back as "", not null. One that is not valid percent
      // encoding comes back as it stands.
      return value === undefined ? null : attempt(() => decodeURIComponent(value), value);
    },
    writeCookie(name, value, attributes) {
      // biome-ignore lint/suspicious/noDocumentCookie: the newer interface is missing in Safari and Firefox
      attempt(() => (document.cookie = `${name}=${encodeURIComponent(value)}; ${attributes}`), '');
    },
    setTitle(title) {
      document.title = title;
    },
    setManifest: (address) => setLink('manifest', address),
    setIcon(address) {
      // The second one is for the home screens of phones that read no manifest.
      for (const relation of ['icon', 'apple-touch-icon']) setLink(relation, address);
    },
    setLanguage(tag) {
      document.documentElement.lang = tag;
    },
    isStandalone: () =>
      window.matchMedia('(display-mode: standalone)').matches ||
      (navigator as { standalone?: boolean }).standalone === true,
    onInstallOffer(listener) {
      installListeners.add(listener);
      // Called at once, before the way to stop is returned, with null when nothing is held.
      listener(heldOffer());
      return () => {
        installListeners.delete(listener);
      };
    },
    onInstalled(listener) {
      window.addEventListener('appinstalled', listener);
      return () => window.removeEventListener('appinstalled', listener);
    },
    goTo: (address) => window.location.assign(address),
    startAt(address) {
      // Changes the address without loading anything; the reload then fetches it. The browser
      // throws here if the address belongs to another origin.
      window.history.replaceState(null, '', address);
      window.location.reload();
    },
    reload: () => window.location.reload(),
  };
}

/**
 * Checked first, because createWebPage touches `window` right away and would fail without a
 * browser.
 */
export const webPage: WebPage | null = typeof document === 'undefined' ? null : createWebPage();
