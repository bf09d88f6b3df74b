/*
 * Offers null as the page, for platforms that have none.
 */
import type { WebPage } from './webPage.types';

export type { InstallOffer, WebPage } from './webPage.types';

export const webPage: WebPage | null = null as WebPage | null;
