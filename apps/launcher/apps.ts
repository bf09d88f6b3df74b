/*
 * Holds the list of apps that the catalogue searches, filters and links to. Entries pass through
 * released, which marks them available and settles where their details lead, so they state only
 * what is their own. Addresses come from the build and may be null; a null stays in links until
 * appLinks leaves out its button. The order of the array is the order in which search results come
 * back.
 */
import type { ImageRequireSource } from 'react-native';
import {
  BRELIS_WEB_APP_URL,
  DASTRO_APK_URL,
  DASTRO_MAC_INSTALLER_URL,
  DASTRO_WEB_APP_URL,
  DASTRO_WINDOWS_INSTALLER_URL,
  DASTRO_WINDOWS_MSI_URL,
  DASTRO_WINDOWS_PORTABLE_URL,
  KORVEL_APK_URL,
  KORVEL_MAC_INSTALLER_URL,
  KORVEL_WEB_APP_URL,
  KORVEL_WINDOWS_INSTALLER_URL,
  NUBRA_WEB_APP_URL,
  PLENBO_WEB_APP_URL,
  PONDRO_WEB_APP_URL,
  QUIMBA_KDS_PWA_URL,
  QUIMBA_MAIN_POS_APK_URL,
  QUIMBA_ORDER_TAKER_APK_URL,
  QUIMBA_WEB_APP_URL,
  SOLVANI_WEB_APP_URL,
  VIGMO_WEB_APP_URL,
} from '@/apps/korvel/services/updates/addresses';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { type AndroidOAuthInfo, release } from './release';

/** An address is null where the build names no host for it. */
type Address = string | null;

/**
 * A missing key means the app isn't offered that way, and null that this build has no address for
 * it; linksOf skips both alike. The windows, mac, orderTakerApk and kdsPwa fields also decide
 * which table of buttons allLinksOf uses. A new kind stays without a button until one of those
 * tables names it.
 */
export interface LauncherAppLinks {
  apk?: Address;
  web?: Address;
  windows?: Address;
  windowsMsi?: Address;
  windowsPortable?: Address;
  mac?: Address;
  orderTakerApk?: Address;
  kdsPwa?: Address;
  /** A route of this app, or an address that begins with "https://". */
  details: string;
}

export interface LauncherApp {
  name: string;
  /**
   * Makes up the route "/apps/" plus slug when no other details address is given, so two apps must
   * not share one.
   */
  slug: string;
  /** Whatever isn't "available" is still to come. */
  status: string;
  /**
   * The "Available" filter reads status and not this flag, so the two must agree; released sets
   * them together.
   */
  available: boolean;
  /**
   * Compared exactly with the filter keys, and searched as text too: "food" finds Pondro although
   * its name and description lack the word.
   */
  category: string;
  description: string;
  logo?: ImageRequireSource;
  /**
   * LogoTile draws this in white on the accent colour, but only where there is no logo.
   */
  mark: string;
  accent: string;
  platforms: readonly string[];
  links: LauncherAppLinks;
  featured?: boolean;
  features?: readonly string[];
  version?: string;
  /**
   * Text here, while release holds a number, hence the String call in the list.
   */
  build?: string;
  lastUpdated?: string;
  androidOAuth?: AndroidOAuthInfo;
}

/**
 * What an entry may write: details can be left out or null, which LauncherAppLinks forbids.
 * released closes that gap.
 */
type Links = Omit<LauncherAppLinks, 'details'> & { details?: Address };

/**
 * The fallback catches both a missing and a null details: Korvel names none and gets
 * "/apps/korvel". It has to come after the spread of links, or a null from there would overwrite
 * it. In the same way, status and available come after the spread of app.
 */
const released = ({
  links,
  ...app
}: Omit<LauncherApp, 'status' | 'available' | 'links'> & { links: Links }): LauncherApp => ({
  ...app,
  status: 'available',
  available: true,
  links: { ...links, details: links.details ?? `/apps/${app.slug}` },
});

/**
 * Several entries share this one array, so changing it in place would change them all.
 */
const mobile = ['Android', 'Web', 'Cloud'];
const mainLogo: ImageRequireSource = require('@/assets/logos/korvel.png');
/**
 * When this is null, the && in Tovani's links passes the null on instead of building an address
 * that starts with "null". Tovani then has no web button and its details fall back to
 * "/apps/tovani". The base must not end in a slash, as the templates add their own.
 */
const lawFirms = buildSettings.tovani.webAppBaseUrl;

/**
 * Pondro, Vigmo, Solvani, Nubra, Plenbo and Brelis share one APK address and differ in their web
 * address, while Quimba and Dastro name APKs of their own. Tovani has no apk key, so no download
 * is offered for it. The logo paths are written out in full inside require, because the Metro
 * bundler resolves them while bundling and can't follow a computed path. Version and build follow
 * release by themselves, but lastUpdated is typed by hand.
 */
export const apps: readonly LauncherApp[] = [
  released({
    name: 'Zandoro Morvane',
    slug: 'zandoro-morvane',
    category: 'services',
    description:
      'One offline-first APK and PWA for eight isolated business systems, branches, and POS workspaces.',
    logo: mainLogo,
    mark: 'KV',
    accent: '#6848EF',
    platforms: mobile,
    links: { apk: KORVEL_APK_URL, web: KORVEL_WEB_APP_URL },
    featured: true,
    features: [
      'Offline First',
      'Android APK',
      'Installable PWA',
      'Cloud Sync',
      'Eight Modules',
      'Multi-Branch',
      'English / Filipino',
    ],
    version: release.version,
    build: String(release.buildNumber),
    lastUpdated: 'Sep 1, 2026',
    androidOAuth: release.androidOAuth,
  }),
  released({
    name: 'Korvel',
    slug: 'korvel',
    category: 'retail',
    description: 'Retail POS, products, inventory, purchasing, customers, credit, payroll, and reports.',
    logo: mainLogo,
    mark: 'KV',
    accent: '#14B8A6',
    platforms: ['Android', 'Windows', 'macOS', 'Web', 'Cloud'],
    links: {
      apk: KORVEL_APK_URL,
      web: KORVEL_WEB_APP_URL,
      windows: KORVEL_WINDOWS_INSTALLER_URL,
      mac: KORVEL_MAC_INSTALLER_URL,
    },
  }),
  released({
    name: 'Pondro',
    slug: 'pondro',
    category: 'food',
    description: 'Cafe & coffee shop POS with menu, modifiers, and table flow.',
    logo: require('@/assets/logos/cafe.png'),
    mark: 'Pn',
    accent: '#0EA5A4',
    platforms: mobile,
    links: { apk: KORVEL_APK_URL, web: PONDRO_WEB_APP_URL },
  }),
  released({
    name: 'Quimba',
    slug: 'quimba',
    category: 'food',
    description:
      'Restaurant POS with tables, open bills, kitchen tickets, split settlement, and recipe inventory.',
    logo: require('@/assets/logos/resto.png'),
    mark: 'Qm',
    accent: '#F97316',
    platforms: mobile,
    links: {
      apk: QUIMBA_MAIN_POS_APK_URL,
      web: QUIMBA_WEB_APP_URL,
      orderTakerApk: QUIMBA_ORDER_TAKER_APK_URL,
      kdsPwa: QUIMBA_KDS_PWA_URL,
    },
  }),
  released({
    name: 'Dastro',
    slug: 'dastro',
    category: 'hardware',
    description:
      'Hardware POS with fractional units, quotations, deposits, deliveries, serials, and warranties.',
    logo: require('@/assets/logos/hardware.png'),
    mark: 'DT',
    accent: '#F59E0B',
    platforms: ['Android', 'Web', 'Windows', 'macOS', 'Cloud'],
    links: {
      apk: DASTRO_APK_URL,
      web: DASTRO_WEB_APP_URL,
      windows: DASTRO_WINDOWS_INSTALLER_URL,
      windowsMsi: DASTRO_WINDOWS_MSI_URL,
      windowsPortable: DASTRO_WINDOWS_PORTABLE_URL,
      mac: DASTRO_MAC_INSTALLER_URL,
    },
  }),
  released({
    name: 'Vigmo',
    slug: 'vigmo',
    category: 'fitness',
    description: 'Memberships, packages, renewals, classes, check-ins, trainer services, and merchandise.',
    logo: require('@/assets/logos/fitness.png'),
    mark: 'VM',
    accent: '#2563EB',
    platforms: mobile,
    links: { apk: KORVEL_APK_URL, web: VIGMO_WEB_APP_URL },
  }),
  released({
    name: 'Solvani',
    slug: 'solvani',
    category: 'healthcare',
    description:
      'Administrative patient directory, appointments, queue, service packages, invoices, and billing.',
    logo: require('@/assets/logos/clinic.png'),
    mark: 'VN',
    accent: '#2DD4BF',
    platforms: mobile,
    links: { apk: KORVEL_APK_URL, web: SOLVANI_WEB_APP_URL },
  }),
  released({
    name: 'Nubra',
    slug: 'nubra',
    category: 'services',
    description:
      'Laundry intake, per-kilo/piece/load pricing, wash-stage tracking, pickup/delivery, supplies, deposits, and customer loyalty QR passes.',
    logo: require('@/assets/logos/laundry.png'),
    mark: 'NR',
    accent: '#1677D2',
    platforms: mobile,
    links: { apk: KORVEL_APK_URL, web: NUBRA_WEB_APP_URL },
  }),
  released({
    name: 'Plenbo',
    slug: 'plenbo',
    category: 'duvozoz',
    description:
      'Agricultural and veterinary POS with quotations, inventory, receivables, payables, and field operations.',
    logo: require('@/assets/logos/duvozoz.png'),
    mark: 'PB',
    accent: '#65A30D',
    platforms: mobile,
    links: { apk: KORVEL_APK_URL, web: PLENBO_WEB_APP_URL },
  }),
  released({
    name: 'Brelis',
    slug: 'brelis',
    category: 'beauty',
    description:
      'Salon POS with services, technician assignments, consumable recipes, commissions, client history, payroll, and reports.',
    logo: require('@/assets/logos/salon.png'),
    mark: 'BS',
    accent: '#D63384',
    platforms: mobile,
    links: { apk: KORVEL_APK_URL, web: BRELIS_WEB_APP_URL },
  }),
  released({
    name: 'Tovani',
    slug: 'tovani',
    category: 'legal',
    description: 'Legal case tracking, notarial register, docket books, documents, CRM, and firm reports.',
    logo: require('@/assets/logos/lawfirm.png'),
    mark: 'TV',
    accent: '#D4A017',
    platforms: ['Web', 'Cloud'],
    links: {
      web: lawFirms && `${lawFirms}/tovani/`,
      details: lawFirms && `${lawFirms}/tovani/onboarding/`,
    },
  }),
];
