import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';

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

function businessPromise(isHardware: boolean, { compact, short }: LandingShape): LandingPromise {
  if (isHardware) {
    const title = 'Built for Hardware';
    if (short) return { title, body: 'Stock, orders, purchasing and deliveries.' };
    if (compact) return { title, body: 'Stock, orders & deliveries.' };
    return { title, body: 'Designed for hardware stores, building supplies, and material sales.' };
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

export function landingTexts(vertical: BusinessVerticalId, shape: LandingShape): LandingTexts {
  const isHardware = vertical === 'hardware';
  const isBrief = shape.compact || shape.short;
  return {
    tagline: isHardware
      ? 'Manage hardware sales, inventory, orders, purchasing, and payments in one place.'
      : 'Manage every business and branch in one place.',
    promises: [
      {
        title: 'Works Offline',
        body: isBrief ? 'Sell without internet.' : 'Continue selling even without internet.',
      },
      {
        title: 'Works Online',
        body: isBrief ? 'Syncs when connected.' : 'Sync automatically once connected.',
      },
      businessPromise(isHardware, shape),
    ],
  };
}
