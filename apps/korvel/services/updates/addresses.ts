/*
 * Joins fixed paths to hosts from the build settings, mostly once, when the module loads. An
 * address whose host is not set is null, so whoever links to it has to check first. Web apps of
 * single editions take their host from a map keyed by edition. The pairing origin alone is worked
 * out at each call, from the device's vertical.
 */
import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { webPage } from '@/platform/page/webPage';

const { downloadBaseUrl, editionWebAppBaseUrls } = buildSettings;

/** A page that was told no address of its own is where it was opened. */
const webAppBaseUrl = buildSettings.webAppBaseUrl ?? webPage?.origin() ?? null;

/** Null where the build names no such host: then there is nothing to link to. */
type Address = string | null;

const at = (host: Address | undefined, path: string): Address => (host ? `${host}${path}` : null);

/**
 * The first argument is a key of the host map, not a host. It doubles as the vertical in the query
 * unless a second one is given: duvozoz opens with installedVertical=agrivet.
 */
const editionWebApp = (host: string, vertical = host) =>
  at(editionWebAppBaseUrls[host], `/korvel/?installedVertical=${vertical}`);

export const KORVEL_APK_URL = at(downloadBaseUrl, '/downloads/korvel/latest/app.apk');
export const KORVEL_WEB_APP_URL = at(webAppBaseUrl, '/korvel');
/**
 * The version is part of the file name, so this link stays at 1.0.20 until the path is edited.
 */
export const KORVEL_WINDOWS_INSTALLER_URL = at(
  downloadBaseUrl,
  '/downloads/retail/desktop/Korvel-Setup-1.0.20.exe',
);
export const KORVEL_MAC_INSTALLER_URL = at(
  downloadBaseUrl,
  '/downloads/retail/desktop/Korvel-1.0.20-universal.dmg',
);

export const PONDRO_WEB_APP_URL = editionWebApp('cafe');

export const DASTRO_WEB_APP_URL = editionWebApp('hardware');
export const DASTRO_APK_URL = at(downloadBaseUrl, '/downloads/hardware/latest/app.apk');
export const DASTRO_WINDOWS_INSTALLER_URL = at(
  downloadBaseUrl,
  '/downloads/hardware/desktop/Dastro-Setup-3.27.93.exe',
);
export const DASTRO_WINDOWS_MSI_URL = at(downloadBaseUrl, '/downloads/hardware/desktop/Dastro-3.27.93.msi');
export const DASTRO_WINDOWS_PORTABLE_URL = at(
  downloadBaseUrl,
  '/downloads/hardware/desktop/Dastro-Portable-3.27.93.exe',
);
export const DASTRO_MAC_INSTALLER_URL = at(
  downloadBaseUrl,
  '/downloads/hardware/desktop/Dastro-3.27.93-universal.dmg',
);

export const VIGMO_WEB_APP_URL = editionWebApp('fitness');
export const SOLVANI_WEB_APP_URL = editionWebApp('clinic');
export const NUBRA_WEB_APP_URL = editionWebApp('laundry');
export const PLENBO_WEB_APP_URL = editionWebApp('duvozoz', 'agrivet');
export const BRELIS_WEB_APP_URL = editionWebApp('salon');

export const QUIMBA_MAIN_POS_APK_URL = at(downloadBaseUrl, '/downloads/resto/latest/app.apk');
export const QUIMBA_ORDER_TAKER_APK_URL = at(downloadBaseUrl, '/downloads/quimbex/latest/app.apk');
export const QUIMBA_KDS_PWA_URL = at(
  webAppBaseUrl,
  '/korvel/pwa/kitchen-display/?standalone=1&deviceRole=kitchen_display',
);
export const QUIMBA_WEB_APP_URL = at(webAppBaseUrl, '/korvel/?installedVertical=resto');

/** Scheme and host of the links that pair a device with a seat. */
export function getDevicePairingOrigin(vertical?: string | null): string | null {
  const { id, pairsAtOwnAddress } = getBusinessVertical(vertical);
  // An edition that pairs at its own address but has no host in this build falls back to the
  // shared one.
  const address = (pairsAtOwnAddress && editionWebAppBaseUrls[id]) || webAppBaseUrl;
  // A null address is answered as it is, before new URL could throw on it. Any path is dropped, as
  // a pairing link brings its own.
  return address && new URL(address).origin;
}
