import { isBusinessVertical } from '@/apps/korvel/services/workspace/businessVerticals';

export interface WebVerticalBrand {
  name: string;
  slug: string;
  icon192: string;
  icon512: string;
  manifest: string;
}

function brand(name: string, ownManifest = false): WebVerticalBrand {
  const slug = name.toLowerCase();
  const icon = `/assets/business/${slug}.png`;
  return {
    name,
    slug,
    icon192: icon,
    icon512: icon,
    manifest: ownManifest ? `/manifests/${slug}.webmanifest` : '/manifest.webmanifest',
  };
}

const brands = {
  retail: brand('Korvel'),
  cafe: brand('Pondro'),
  resto: brand('Quimba'),
  hardware: brand('Dastro', true),
  fitness: brand('Vigmo'),
  clinic: brand('Solvani'),
  laundry: brand('Nubra'),
  salon: brand('Brelis', true),
  duvozoz: brand('Plenbo', true),
  lawfirm: brand('Tovani', true),
};

/** The name, icons and manifest of a vertical's web pages. */
export function getWebVerticalBrand(verticalId: string | undefined): WebVerticalBrand | undefined {
  return isBusinessVertical(verticalId) ? brands[verticalId] : undefined;
}
