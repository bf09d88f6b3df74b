import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';

export interface WebVerticalBrand {
  name: string;
  slug: string;
  icon192: string;
  icon512: string;
  manifest: string;
}

const brands: ReadonlyMap<string | undefined, WebVerticalBrand> = new Map(
  BUSINESS_VERTICALS.map(({ id, name, hasManifest }) => {
    const slug = name.toLowerCase();
    const icon = `/assets/business/${slug}.png`;
    const manifest = hasManifest ? `/manifests/${slug}.webmanifest` : '/manifest.webmanifest';
    return [id, { name, slug, icon192: icon, icon512: icon, manifest }];
  }),
);

/** The name, icons and manifest of a vertical's web pages. */
export const getWebVerticalBrand = (verticalId: string | undefined): WebVerticalBrand | undefined =>
  brands.get(verticalId);
