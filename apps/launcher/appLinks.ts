import { Platform } from 'react-native';
import { webPage } from '@/platform/page/webPage';
import type { LauncherApp, LauncherAppLinks } from './apps';

export interface AppLink {
  label: string;
  /** What a screen reader says, which hears no card around the button. */
  spoken: string;
  url: string;
}

type Offer = readonly [kind: Exclude<keyof LauncherAppLinks, 'details'>, label: string, spoken: string];

const desktop: readonly Offer[] = [
  ['web', 'Open PWA', 'Open {name} PWA'],
  ['apk', 'Android APK', 'Download {name} Android APK'],
  ['windows', 'Windows EXE', 'Download {name} Windows installer'],
  ['windowsMsi', 'Windows MSI', 'Download {name} Windows MSI'],
  ['windowsPortable', 'Portable EXE', 'Download {name} portable Windows app'],
  ['mac', 'Mac DMG', 'Download {name} Mac installer'],
];
const restaurant: readonly Offer[] = [
  ['apk', 'Main POS APK', 'Download {name} Main POS APK'],
  ['orderTakerApk', 'Order Taker APK', 'Download {name} Order Taker APK'],
  ['kdsPwa', 'Install KDS PWA', 'Install {name} Kitchen Display PWA'],
  ['web', 'Launch Web App', 'Launch {name} Web App'],
];
const download: Offer = ['apk', 'Download APK', 'Download {name} APK'];
const launch: Offer = ['web', 'Launch Web App', 'Launch {name} Web App'];

const linksOf = ({ name, links }: LauncherApp, offers: readonly Offer[]): AppLink[] =>
  offers.flatMap(([kind, label, spoken]) => {
    const url = links[kind];
    return url ? [{ label, spoken: spoken.replace('{name}', name), url }] : [];
  });

/**
 * Answers whether this is Android, also in a browser: whoever looks for the app there has not installed it
 * yet.
 */
export const isOnAndroid = (): boolean =>
  Platform.OS === 'android' || (webPage?.userAgent.includes('Android') ?? false);

/** Answers the links that this device can use, best first; none where the build names no addresses. */
export const mainLinksOf = (app: LauncherApp): AppLink[] =>
  linksOf(app, isOnAndroid() ? [download, launch] : [launch, download]);

/** Answers all links of an app, whatever this device can use. */
export function allLinksOf(app: LauncherApp): AppLink[] {
  const { windows, mac, orderTakerApk, kdsPwa } = app.links;
  if (windows || mac) return linksOf(app, desktop);
  return orderTakerApk || kdsPwa ? linksOf(app, restaurant) : mainLinksOf(app);
}
