/*
 * Lists the apps of the family home screen with the addresses, badges and build facts their cards
 * show. Simple entries come from edition, which fills in what they share, and the richer ones are
 * written out. The order here is the order on the screen.
 */
import type { ImageRequireSource } from 'react-native';
import {
  DASTRO_WEB_APP_URL,
  KORVEL_APK_URL,
  KORVEL_WEB_APP_URL,
  NUBRA_WEB_APP_URL,
  PONDRO_WEB_APP_URL,
  QUIMBA_KDS_PWA_URL,
  QUIMBA_MAIN_POS_APK_URL,
  QUIMBA_ORDER_TAKER_APK_URL,
  QUIMBA_WEB_APP_URL,
  SOLVANI_WEB_APP_URL,
  VIGMO_WEB_APP_URL,
} from '@/apps/korvel/services/updates/addresses';
import { type AndroidOAuthInfo, release } from './release';

/**
 * release supplies the version, build number and package name; the kind, size and notes are
 * written in the entry.
 */
export interface FamilyHomeAppBuild {
  version: string;
  buildNumber: number;
  buildType: string;
  fileSize: string;
  packageName: string;
  androidOAuth?: AndroidOAuthInfo;
  releaseNotes: readonly string[];
}

export interface FamilyHomeApp {
  /**
   * Used as the React key, so it must be unique. FeaturedAppCard also compares it with "quimba" to
   * word the download button, so renaming that id changes the caption.
   */
  id: string;
  name: string;
  tagline: string;
  badges: readonly string[];
  logo?: ImageRequireSource;
  /** Drawn where there is no logo; else the first two letters of the name. */
  mark?: string;
  /**
   * False moves the app out of the grid into the dimmed "Coming soon" list.
   */
  available: boolean;
  /** Null where the build names no host for it. */
  apkUrl?: string | null;
  /**
   * Without an address this button is left out, whereas the main download button stays and answers
   * with a dialog.
   */
  orderTakerApkUrl?: string | null;
  /**
   * When set, it replaces webAppUrl behind the card's web button.
   */
  kdsPwaUrl?: string | null;
  webAppUrl?: string | null;
  build?: FamilyHomeAppBuild;
  installSteps?: readonly string[];
}

/**
 * Gives the entry the shared APK, so Pondro's download button fetches the same file as the one for
 * korvel. It takes no APK address, so an entry that needs another one, as quimba does, has to be
 * written out.
 */
const edition = (
  id: string,
  name: string,
  logo: ImageRequireSource,
  webAppUrl: string | null,
  tagline: string,
): FamilyHomeApp => ({
  id,
  name,
  logo,
  webAppUrl,
  tagline,
  badges: ['Released in Zandoro'],
  available: true,
  apkUrl: KORVEL_APK_URL,
});

/**
 * In the korvel entry release is spread first, so the fields written after it win over any of the
 * same name. A new release updates the version and build number here by itself, but the file size
 * and notes need changing by hand.
 */
export const familyApps: readonly FamilyHomeApp[] = [
  {
    id: 'korvel',
    name: 'Zandoro Morvane',
    tagline:
      'One offline-first APK and PWA for retail, cafes, restaurants, hardware, fitness, clinic administration, and laundry services.',
    badges: ['Released', 'Android APK', 'Web/PWA', 'Works offline', 'Seven business systems'],
    logo: require('@/assets/logos/korvel.png'),
    available: true,
    apkUrl: KORVEL_APK_URL,
    webAppUrl: KORVEL_WEB_APP_URL,
    build: {
      ...release,
      buildType: 'Android APK',
      fileSize: '69 MB (ARM64)',
      releaseNotes: [
        'Releases Korvel, Pondro, Quimba, Dastro, Vigmo, Solvani, and Nubra',
        'Adds premium onboarding, official module logos, and full-workspace backgrounds',
        'Adds English/Filipino localization, swipe access, automatic update notifications, and lightweight customer loyalty QR passes',
      ],
    },
    installSteps: [
      'Download Android APK',
      'Open the file on your Android device',
      'Allow install from unknown apps if prompted',
      'Open your selected business module and sign in',
    ],
  },
  edition(
    'pondro',
    'Pondro',
    require('@/assets/logos/cafe.png'),
    PONDRO_WEB_APP_URL,
    'Cafe POS, recipes, modifiers, queue, and parked orders.',
  ),
  {
    id: 'quimba',
    name: 'Quimba',
    tagline: 'Restaurant tables, kitchen tickets, open bills, and split settlement.',
    badges: ['Main POS APK', 'Order Taker APK', 'KDS PWA'],
    logo: require('@/assets/logos/resto.png'),
    available: true,
    apkUrl: QUIMBA_MAIN_POS_APK_URL,
    orderTakerApkUrl: QUIMBA_ORDER_TAKER_APK_URL,
    kdsPwaUrl: QUIMBA_KDS_PWA_URL,
    webAppUrl: QUIMBA_WEB_APP_URL,
  },
  edition(
    'dastro',
    'Dastro',
    require('@/assets/logos/hardware.png'),
    DASTRO_WEB_APP_URL,
    'Fractional units, quotations, deliveries, serials, and warranties.',
  ),
  edition(
    'vigmo',
    'Vigmo',
    require('@/assets/logos/fitness.png'),
    VIGMO_WEB_APP_URL,
    'Memberships, packages, classes, check-ins, and merchandise.',
  ),
  edition(
    'solvani',
    'Solvani',
    require('@/assets/logos/clinic.png'),
    SOLVANI_WEB_APP_URL,
    'Administrative patients, appointments, queue, services, and billing.',
  ),
  edition(
    'nubra',
    'Nubra',
    require('@/assets/logos/laundry.png'),
    NUBRA_WEB_APP_URL,
    'Laundry tickets, wash stages, pickup/delivery, supplies, deposits, and loyalty QR passes.',
  ),
];
