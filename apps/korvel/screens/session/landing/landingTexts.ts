import type { Edition } from '@/apps/korvel/services/editions/edition';

export interface LandingPromise {
  title: string;
  body: string;
}

export interface LandingTexts {
  tagline: string;
  promises: readonly [offline: LandingPromise, online: LandingPromise, business: LandingPromise];
}

export interface LandingShape {
  /** Under 540 wide: everything shorter. */
  compact: boolean;
  /** Under 600 high: two columns, where there is room for them. A small phone held upright has none. */
  short: boolean;
}

export function landingShape(width: number, height: number): LandingShape {
  return { compact: width < 540, short: height < 600 && width >= 640 };
}

function businessPromise({ landing }: Edition, { compact, short }: LandingShape): LandingPromise {
  if (landing) {
    const { title, body, compactBody, shortBody } = landing;
    return { title, body: short ? shortBody : compact ? compactBody : body };
  }
  if (short) {
    return { title: 'For Filipino Businesses', body: 'Retail, cafe, restaurant, services & more.' };
  }
  if (compact) return { title: 'For Filipino Biz', body: 'Retail, food & services.' };
  return {
    title: 'Built for Filipinos',
    body: 'Designed for retail, cafes, restaurants, services and more.',
  };
}

export function landingTexts(edition: Edition, shape: LandingShape): LandingTexts {
  const isBrief = shape.compact || shape.short;
  return {
    tagline: edition.landing?.tagline ?? 'Manage every business and branch in one place.',
    promises: [
      {
        title: 'Works Offline',
        body: isBrief ? 'Sell without internet.' : 'Continue selling even without internet.',
      },
      {
        title: 'Works Online',
        body: isBrief ? 'Syncs when connected.' : 'Sync automatically once connected.',
      },
      businessPromise(edition, shape),
    ],
  };
}
