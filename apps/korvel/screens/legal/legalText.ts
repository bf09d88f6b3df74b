import { buildSettings } from '@/platform/cloud/buildSettings';

/** A text in the languages of the app. Terms between double asterisks are set in semi-bold. */
export interface LegalText {
  english: string;
  filipino: string;
}

export interface LegalSection {
  title: LegalText;
  paragraphs: readonly LegalText[];
}

export const LAST_UPDATED: LegalText = { english: 'July 6, 2026', filipino: 'Hulyo 6, 2026' };

export const SUPPORT_EMAIL = buildSettings.supportEmail;
